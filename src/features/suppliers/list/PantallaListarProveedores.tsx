/*
 * Lists the suppliers with their contact data and balance, and leads from there to the form, to
 * the debt page and to hiding or deleting. The list controller decides which ones show; the row,
 * the menu, the export and the footer are drawn from the records that it gives. Throughout, a debt
 * above 0 is owed by the shop and one below 0 is owed to it, and the two are kept apart and shown
 * without a sign.
 */
import { observer } from 'mobx-react-lite'
import type { OpcionesReporteLista } from '#business/paper/reporteDeLista'
import type { Proveedor } from '#business/supplier/Proveedor'
import { proveedoresDisponibles } from '#business/supplier/proveedoresDisponibles'
import { exportarLista } from '#features/documents/puertas'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearDinero } from '#ui/text/formato'
import { depuradorProveedores } from './depuradorProveedores'
import { nuevaListaProveedores } from './nuevaListaProveedores'

const modificar = (proveedor: Proveedor) => abrirRegistro('/actualizar-proveedor', proveedor)

/**
 * Changing and debt come first; what hides or deletes follows from the same source that the
 * tidying page uses.
 */
const acciones = (proveedor: Proveedor) => [
  { icono: 'edit_outlined', etiqueta: 'Modificar', alPresionar: () => modificar(proveedor) },
  {
    icono: 'request_quote_outlined',
    etiqueta: 'Deuda',
    alPresionar: () => abrirRegistro('/deuda-proveedor', proveedor),
  },
  ...depuradorProveedores.menu(proveedor),
]

/**
 * At 300 the row shows the amount as "Deuda", at -300 the same amount as "Te debe", and at 0 no
 * amount at all. Empty fields drop out of the data except the phone, whose lack is spelled out.
 */
const dibujar = (proveedor: Proveedor) => {
  const { nombre, telefono, contacto, rfc, direccion, deuda, oculto } = proveedor
  return (
    <FilaLista
      icono={oculto ? 'visibility_off_outlined' : 'local_shipping_outlined'}
      titulo={nombre}
      datos={[oculto && 'Oculto', telefono || 'Sin teléfono', contacto, rfc && `RFC: ${rfc}`, direccion]}
      cifra={deuda !== 0 && formatearDinero(Math.abs(deuda))}
      estado={deuda > 0 ? 'Deuda' : deuda < 0 ? 'Te debe' : 'Sin deuda'}
      tono={deuda > 0 ? 'aviso' : deuda < 0 ? 'exito' : 'normal'}
      menu={acciones(proveedor)}
    />
  )
}

/**
 * The balance is split over two columns that are each summed, so that what one supplier owes
 * doesn't shrink the total owed to the others.
 */
const exportacion: OpcionesReporteLista<Proveedor> = {
  titulo: 'Proveedores',
  columnas: [
    { clave: 'nombre', etiqueta: 'Nombre', ancho: 3 },
    { clave: 'telefono', etiqueta: 'Teléfono', ancho: 1.2 },
    { clave: 'contacto', etiqueta: 'Contacto', ancho: 1.6 },
    { clave: 'rfc', etiqueta: 'RFC', ancho: 1.4 },
    {
      clave: 'deuda',
      etiqueta: 'Deuda',
      ancho: 1.1,
      formato: 'moneda',
      suma: true,
      valor: ({ deuda }) => Math.max(0, deuda),
    },
    {
      clave: 'aFavor',
      etiqueta: 'Te debe',
      ancho: 1.1,
      formato: 'moneda',
      suma: true,
      // The mirror of the column before: -200 gives 0 there and 200 here.
      valor: ({ deuda }) => Math.max(0, -deuda),
    },
  ],
}

export default observer(function PantallaListarProveedores() {
  // The filter can come with the address, so another page can open the list already narrowed down.
  const { filtro } = useRuta().consulta
  const lista = useControlador('ControladorListaProveedores', () => nuevaListaProveedores(filtro))
  return (
    <PaginaLista
      lista={lista}
      titulo="Proveedores"
      icono="local_shipping_outlined"
      registros={['proveedor', 'proveedores']}
      pista="Buscar por nombre, teléfono, contacto o RFC"
      alta={{ icono: 'person_add_alt_1', etiqueta: 'Nuevo proveedor', ruta: '/agregar-proveedor' }}
      acciones={[
        accionActualizar('Proveedores'),
        ...(proveedoresDisponibles() ? exportarLista(lista, exportacion) : []),
      ]}
      nombre={({ nombre }) => nombre}
      completas
      dibujar={dibujar}
      alAbrir={modificar}
      pie={proveedores => {
        // With a sign of 1 it adds up the debts, with -1 what is owed to the shop; `Math.max`
        // turns those of the other kind into 0.
        const sumar = (signo: 1 | -1) =>
          proveedores.reduce((suma, { deuda }) => suma + Math.max(0, signo * deuda), 0)
        // Debts of 500, -200 and 300 give 800 and 200, not a net 600.
        const [debes, teDeben] = [sumar(1), sumar(-1)]
        // A sum of 0 leaves `false`, which the filter takes out before joining, so no separator is
        // left hanging; with neither sum the footer is an empty text.
        return [
          debes > 0 && `Deuda ${formatearDinero(debes)}`,
          teDeben > 0 && `Te deben ${formatearDinero(teDeben)}`,
        ]
          .filter(Boolean)
          .join(' · ')
      }}
      vacio={{
        titulo: 'No hay proveedores',
        mensaje: 'Registra tu primer proveedor para usarlo en compras, pedidos y pagos.',
      }}
    />
  )
})
