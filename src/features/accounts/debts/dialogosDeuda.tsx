/*
 * Opens the dialogs that pay a debt and that pick or add its holder. A payment goes through the
 * shared money form, which works with positive amounts; the sign of the debt decides the wording
 * and is put back on the amount before consent is asked and the payment written. Picking leads
 * from the kind of holder to a filtered list, where another person or business can also be added.
 */
import { observer } from 'mobx-react-lite'
import { seLeOfrece } from '#nav/routes/lugares'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { formatearDinero } from '#ui/text/formato'
import { pedirDinero } from '../dialogoDinero'
import { pagarDeuda, yaPagado } from '../moverDeuda'
import { pedirPermisoDeuda } from '../pedirPermisoDeuda'
import { anotarAcreedor, leerAcreedores, type Titular, titularPorUuid } from './ListaAcreedores'

interface PropsDialogo<R> {
  cerrar: (resultado?: R) => void
}

/**
 * `elegido` counts only when `nombres` holds it too; otherwise the payment starts in the general
 * group.
 */
interface Subgrupos {
  nombres: readonly string[]
  elegido: string
}

/** The amount, how it was paid, and of which subgroup where there are any. Who owes the shop pays it. */
export function abrirPagoDeuda(
  titular: Titular,
  { nombres, elegido }: Subgrupos = { nombres: [], elegido: '' },
  /** What was typed of it already. */
  inicial?: { monto: number; nota: string },
): Promise<true | undefined> {
  // Looked up again at each call, since the debt may change while the dialog is open; the holder
  // passed in serves only when the uuid finds none.
  const debe = () => titularPorUuid(titular.idUuid)?.deuda ?? titular.deuda
  // Fixed once at opening: a debt of -200 gives -1, so the form is limited to 200, and 50 typed
  // there becomes -50 on saving, which leaves -200 - (-50) = -150. Zero counts as positive, with a
  // limit of 0.
  const signo = debe() < 0 ? -1 : 1
  const saldo = () => formatearDinero(signo * debe())
  return pedirDinero({
    ...(signo > 0
      ? {
          titulo: `Abonar a ${titular.nombre}`,
          subtitulo: `Debes ${saldo()}`,
          etiqueta: 'Abonar',
          mueve: 'sale',
        }
      : {
          titulo: `Te pagó ${titular.nombre}`,
          subtitulo: `Te debe ${saldo()}`,
          etiqueta: 'Registrar',
          mueve: 'entra',
        }),
    inicial: inicial?.monto ?? (signo < 0 ? -debe() : undefined),
    nota: inicial?.nota,
    grupos: {
      etiqueta: 'Aplicar a',
      general: 'Pagos (general)',
      nombres,
      elegido: nombres.includes(elegido) ? elegido : '',
    },
    conComprobante: true,
    yaGuardado: yaPagado,
    tope: () => ({
      monto: signo * debe(),
      mensaje: `El abono no puede ser mayor que la deuda (${saldo()})`,
    }),
    // Consent comes first and is asked with the debt before and after. Without it nothing is
    // written and false goes back, which the money form turns into no result instead of a finished
    // payment.
    async guardar(pago) {
      const monto = signo * pago.monto
      const permiso = await pedirPermisoDeuda(titular.nombre, debe(), debe() - monto)
      if (permiso) await pagarDeuda(titular, { ...pago, monto }, permiso)
      return permiso !== undefined
    },
  })
}

const DialogoAcreedor = observer(({ nombre, cerrar }: PropsDialogo<string> & { nombre: string }) => {
  const de = useControlador(
    'FormularioAcreedor',
    () =>
      new Formulario(
        { nombre, telefono: '', notas: '' },
        {
          campos: {
            nombre: {
              etiqueta: 'Nombre',
              mayusculas: 'palabras',
              obligatorio: 'Escribe su nombre',
              autoFocus: true,
            },
            // Nobody could put it right afterwards.
            telefono: {
              etiqueta: 'Teléfono (opcional)',
              tipo: 'telefono',
              invalido: 'Si capturas teléfono, debe tener 10 dígitos',
            },
            notas: { etiqueta: 'Notas (opcional)' },
          },
          guardar: anotarAcreedor,
        },
      ),
  )
  return (
    <DialogoFormulario de={de} titulo="Nueva persona o negocio" icono="person_add_outlined" cerrar={cerrar}>
      <Campos de={de} nombres={['nombre', 'telefono', 'notas']} />
    </DialogoFormulario>
  )
})

/**
 * Closing the dialog without a result gives no holder; otherwise the new one is looked up by the
 * uuid it closed with.
 */
const crearAcreedor = async (nombre: string) => {
  const uuid = await abrirDialogo<string>(cerrar => <DialogoAcreedor nombre={nombre} cerrar={cerrar} />)
  return uuid === undefined ? undefined : titularPorUuid(uuid)
}

const elegirDe = (titulo: string, todos: () => readonly { idUuid: string }[], nuevo = false) =>
  elegirRegistro<Titular>({
    titulo,
    lista: new ListaFiltrada<Titular>({
      // Ids for which no holder is found drop out, as `flatMap` flattens the empty array away.
      fuente: () => todos().flatMap(({ idUuid }) => titularPorUuid(idUuid) ?? []),
      texto: ({ nombre, telefono }) => [nombre, telefono],
      ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
    }),
    nombre: ({ nombre }) => nombre,
    // A figure stands only beside what the shop owes: a debt of 0 or less shows none.
    dibujar: ({ nombre, telefono, deuda }) => (
      <FilaLista titulo={nombre} datos={[telefono]} cifra={deuda > 0 && formatearDinero(deuda)} />
    ),
    ...(nuevo && { crear: 'Nueva persona o negocio', alCrear: crearAcreedor }),
  })

/** Whom does the shop owe? Nothing when the user leaves that open. */
export async function elegirTitular(): Promise<Titular | undefined> {
  // Where the supplier list is not offered, the question is skipped and the other list opens at
  // once.
  const tipo = seLeOfrece('/listar-proveedores')
    ? await elegirOpcion('¿A quién le debes?', [
        { valor: 'proveedor', etiqueta: 'Proveedor', icono: 'local_shipping_outlined' },
        { valor: 'otro', etiqueta: 'Otra persona o negocio', icono: 'person_outline' },
      ])
    : 'otro'
  if (!tipo) return undefined
  return tipo === 'proveedor'
    ? elegirDe('Proveedor', () => buscar('ListaProveedores').activos)
    : elegirDe('Otra persona o negocio', leerAcreedores, true)
}
