import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { accionesReporte } from '#features/documents/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogos/avisos'
import { confirmar } from '#ui/dialogos/dialogos'
import { MenuMasOpciones } from '#ui/dialogos/MenuMasOpciones'
import { FichaFiltro } from '#ui/listas/FichaFiltro'
import { FilaLista } from '#ui/listas/FilaLista'
import { ListaFiltrada } from '#ui/listas/ListaFiltrada'
import { PaginaLista } from '#ui/listas/PaginaLista'
import { formatearDinero } from '#ui/textos/formato'
import type { Proveedor } from '../Proveedor'
import { reporteProveedores } from './reporteProveedores'

class ControladorListaProveedores {
  verOcultos = false
  readonly lista = new ListaFiltrada<Proveedor>({
    fuente: () => buscar('RepositorioProveedores'),
    clave: ({ idUuid }) => idUuid,
    texto: p => [p.nombre, p.telefono, p.contacto, p.rfc, p.direccion],
    entra: ({ oculto }) => this.verOcultos || !oculto,
    ordenes: {
      nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre },
      deuda: { etiqueta: 'Mayor deuda', por: ({ deuda }) => deuda, descendente: true },
    },
    filtros: [
      { clave: 'todos', grupo: 'deuda', etiqueta: 'Todos' },
      { clave: 'conDeuda', grupo: 'deuda', etiqueta: 'Con deuda', pasa: ({ deuda }) => deuda > 0 },
      { clave: 'sinDeuda', grupo: 'deuda', etiqueta: 'Sin deuda', pasa: ({ deuda }) => deuda <= 0 },
    ],
    recuerda: 'proveedores',
  })

  constructor() {
    makeAutoObservable(this, { lista: false }, { autoBind: true })
  }

  fijarVerOcultos(ver: boolean) {
    this.verOcultos = ver
  }
}

const modificar = ({ idUuid }: Proveedor) => abrirRuta('/actualizar-proveedor', { consulta: { id: idUuid } })
const verDeuda = ({ idUuid }: Proveedor) => abrirRuta('/deuda-proveedor', { consulta: { id: idUuid } })

async function ocultar(proveedor: Proveedor, oculto: boolean) {
  const mensaje = `Se ocultará "${proveedor.nombre}" del listado principal. Podrás volver a mostrarlo activando "Mostrar ocultos".`
  if (oculto && !(await confirmar('Ocultar proveedor', mensaje, { confirmar: 'Ocultar' }))) return
  await buscar('RepositorioProveedores').guardar({ ...proveedor, oculto })
  mostrarAviso('Proveedor', oculto ? 'Proveedor ocultado' : 'Proveedor restaurado')
}

async function eliminar(proveedor: Proveedor) {
  const { nombre, deuda } = proveedor
  const saldo = deuda > 0 ? `\n\nEste proveedor tiene un saldo pendiente de ${formatearDinero(deuda)}.` : ''
  const mensaje = `Se eliminará permanentemente "${nombre}". Esta acción no se puede deshacer.${saldo}`
  if (!(await confirmar('Eliminar proveedor', mensaje, { confirmar: 'Eliminar', destructiva: true }))) return
  await buscar('RepositorioProveedores').borrar([proveedor])
  mostrarAviso('Proveedor', 'Proveedor eliminado')
}

const Fila = observer(({ proveedor }: { proveedor: Proveedor }) => {
  const { nombre, telefono, contacto, rfc, direccion, deuda, oculto } = proveedor
  return (
    <FilaLista
      icono={oculto ? 'visibility_off_outlined' : 'local_shipping_outlined'}
      titulo={nombre}
      datos={[oculto && 'Oculto', telefono || 'Sin teléfono', contacto, rfc && `RFC: ${rfc}`, direccion]}
      cifra={deuda > 0 && formatearDinero(deuda)}
      estado={deuda > 0 ? 'Deuda' : 'Sin deuda'}
      tono={deuda > 0 ? 'aviso' : 'normal'}
      final={
        <MenuMasOpciones
          etiqueta={`Acciones de ${nombre}`}
          opciones={[
            { icono: 'edit_outlined', etiqueta: 'Modificar', alPresionar: () => modificar(proveedor) },
            { icono: 'request_quote_outlined', etiqueta: 'Deuda', alPresionar: () => verDeuda(proveedor) },
            oculto
              ? { icono: 'visibility', etiqueta: 'Restaurar', alPresionar: () => ocultar(proveedor, false) }
              : { icono: 'visibility_off', etiqueta: 'Ocultar', alPresionar: () => ocultar(proveedor, true) },
            {
              icono: 'delete_outline',
              etiqueta: 'Eliminar permanentemente',
              separadorAntes: true,
              alPresionar: () => eliminar(proveedor),
            },
          ]}
        />
      }
    />
  )
})

export default observer(function PantallaListarProveedores() {
  const c = useControlador('ControladorListaProveedores', () => new ControladorListaProveedores())
  const nuevo = () => abrirRuta('/agregar-proveedor')
  return (
    <PaginaLista
      lista={c.lista}
      titulo="Proveedores"
      icono="local_shipping_outlined"
      registros={['proveedor', 'proveedores']}
      pista="Buscar por nombre, teléfono, contacto o RFC"
      acciones={[
        { icono: 'person_add_alt_1', etiqueta: 'Nuevo proveedor', estilo: 'principal', alPresionar: nuevo },
        ...accionesReporte(() => reporteProveedores(c.lista.visibles)),
      ]}
      atajos={[{ tecla: 'F4', accion: nuevo, etiqueta: 'Nuevo proveedor' }]}
      controles={
        <FichaFiltro
          etiqueta="Mostrar ocultos"
          icono="visibility_off"
          activo={c.verOcultos}
          alCambiar={c.fijarVerOcultos}
        />
      }
      nombre={({ nombre }) => nombre}
      dibujar={proveedor => <Fila proveedor={proveedor} />}
      alAbrir={modificar}
      pie={proveedores => {
        const total = proveedores.reduce((suma, { deuda }) => suma + Math.max(0, deuda), 0)
        return total > 0 && `Deuda ${formatearDinero(total)}`
      }}
      vacio={{
        icono: 'local_shipping_outlined',
        titulo: 'No hay proveedores',
        mensaje: 'Registra tu primer proveedor para usarlo en compras, pedidos y pagos.',
        textoBoton: 'Nuevo proveedor',
        alPulsar: nuevo,
      }}
    />
  )
})
