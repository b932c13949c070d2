import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { obtenerAcreedores, type Titular, titularPorUuid } from './ListaAcreedores'
import { FUENTES, type Fuente, pagarDeuda, pedirPermisoDeuda } from './moverDeuda'

const METODOS = [
  { valor: 'EFECTIVO', etiqueta: 'Efectivo' },
  { valor: 'TRANSFERENCIA', etiqueta: 'Transferencia' },
  { valor: 'TARJETA', etiqueta: 'Tarjeta' },
  { valor: 'OTRO', etiqueta: 'Otro' },
]

interface DatosPago {
  monto: string
  metodo: string
  fuente: Fuente
  nota: string
}

interface PropsDialogo<R> {
  cerrar: (resultado?: R) => void
}

const DialogoPago = observer(({ titular, cerrar }: PropsDialogo<true> & { titular: Titular }) => {
  const debe = titularPorUuid(titular.idUuid)?.deuda ?? titular.deuda
  const de = useControlador(
    'FormularioPagoDeuda',
    () =>
      new Formulario<DatosPago, true>(
        { monto: '', metodo: 'EFECTIVO', fuente: 'CAJA', nota: '' },
        {
          revisar({ monto }) {
            const pago = leerDinero(monto) ?? 0
            if (pago <= 0) return { campo: 'monto', mensaje: 'Escribe un monto mayor a 0' }
            if (pago > debe + 0.005)
              return {
                campo: 'monto',
                mensaje: `El abono no puede ser mayor que la deuda (${formatearDinero(debe)})`,
              }
            return undefined
          },
          async guardar({ monto, ...datos }, uuid) {
            const pago = leerDinero(monto)!
            const permiso = await pedirPermisoDeuda(titular.nombre, debe, debe - pago)
            if (!permiso) return undefined
            await pagarDeuda(titular, { ...datos, monto: pago, uuid }, permiso)
            return true
          },
          alFallar: 'No se pudo registrar el pago. Lo que escribiste sigue aquí.',
        },
      ),
  )
  const { metodo, fuente } = de.datos
  const elegirMetodo = (nuevo: string) => {
    // Whoever has said by hand where it came from knows better.
    if (fuente === (metodo === 'EFECTIVO' ? 'CAJA' : 'BANCO'))
      de.cambiar('fuente', nuevo === 'EFECTIVO' ? 'CAJA' : 'BANCO')
    de.cambiar('metodo', nuevo)
  }
  return (
    <DialogoFormulario
      de={de}
      titulo={`Abonar a ${titular.nombre}`}
      subtitulo={`Debes ${formatearDinero(debe)}`}
      icono="payments_outlined"
      etiqueta="Abonar"
      cerrar={cerrar}
    >
      <Campo
        de={de}
        campo="monto"
        etiqueta="Monto"
        tipo="dinero"
        requerido
        autoFocus
        final={
          <Boton variante="texto" etiqueta="Todo" alPresionar={() => de.cambiar('monto', debe.toFixed(2))} />
        }
      />
      <Desplegable etiqueta="Método" valor={metodo} opciones={METODOS} alCambiar={elegirMetodo} />
      <SelectorSegmentos
        etiqueta="Salió de"
        valor={fuente}
        opciones={FUENTES}
        alCambiar={nueva => de.cambiar('fuente', nueva)}
      />
      {fuente === 'CAJA' && <small>Se descuenta de tu «A entregar» en el corte de caja.</small>}
      <Campo de={de} campo="nota" etiqueta="Nota (opcional)" maximo={120} />
    </DialogoFormulario>
  )
})

export const abrirPagoDeuda = (titular: Titular): Promise<true | undefined> =>
  abrirDialogo<true>(cerrar => <DialogoPago titular={titular} cerrar={cerrar} />, 'pago-deuda')

const DialogoAcreedor = observer(({ nombre, cerrar }: PropsDialogo<string> & { nombre: string }) => {
  const de = useControlador(
    'FormularioAcreedor',
    () =>
      new Formulario<{ nombre: string; telefono: string; notas: string }, string>(
        { nombre, telefono: '', notas: '' },
        {
          revisar: datos =>
            datos.nombre.trim() ? undefined : { campo: 'nombre', mensaje: 'Escribe su nombre' },
          async guardar(datos, idUuid) {
            await obtenerAcreedores().guardar({ ...datos, idUuid, oculto: false, deuda: 0 })
            return idUuid
          },
        },
      ),
  )
  return (
    <DialogoFormulario de={de} titulo="Nueva persona o negocio" icono="person_add_outlined" cerrar={cerrar}>
      <Campo de={de} campo="nombre" etiqueta="Nombre" mayusculas="palabras" requerido autoFocus />
      <Campo de={de} campo="telefono" etiqueta="Teléfono (opcional)" tipo="telefono" />
      <Campo de={de} campo="notas" etiqueta="Notas (opcional)" />
    </DialogoFormulario>
  )
})

const crearAcreedor = async (nombre: string) => {
  const uuid = await abrirDialogo<string>(cerrar => <DialogoAcreedor nombre={nombre} cerrar={cerrar} />)
  return uuid === undefined ? undefined : titularPorUuid(uuid)
}

const elegirDe = (titulo: string, todos: () => readonly { idUuid: string }[], nuevo = false) =>
  elegirRegistro<Titular>({
    titulo,
    lista: new ListaFiltrada<Titular>({
      fuente: () => todos().flatMap(({ idUuid }) => titularPorUuid(idUuid) ?? []),
      texto: ({ nombre, telefono }) => [nombre, telefono],
      ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
    }),
    nombre: ({ nombre }) => nombre,
    dibujar: ({ nombre, telefono, deuda }) => (
      <FilaLista titulo={nombre} datos={[telefono]} cifra={deuda > 0 && formatearDinero(deuda)} />
    ),
    ...(nuevo && { crear: 'Nueva persona o negocio', alCrear: crearAcreedor }),
  })

/** Whom does the shop owe? Nothing when the user leaves that open. */
export async function elegirTitular(): Promise<Titular | undefined> {
  const tipo = await elegirOpcion('¿A quién le debes?', [
    { valor: 'proveedor', etiqueta: 'Proveedor', icono: 'local_shipping_outlined' },
    { valor: 'otro', etiqueta: 'Otra persona o negocio', icono: 'person_outline' },
  ])
  if (!tipo) return undefined
  return tipo === 'proveedor'
    ? elegirDe('Proveedor', () => buscar('ListaProveedores').activos)
    : elegirDe('Otra persona o negocio', () => obtenerAcreedores().activos, true)
}
