/*
 * Lists the stock counts, newest first, and starts new ones. The list draws on obtenerConteos,
 * while estadosConteo supplies its filters and the state of each row. Tapping a count and creating
 * one both end in abrir, which leads to the page of that count.
 */
import { observer } from 'mobx-react-lite'
import { mensajeDeError } from '#data/cloud/errores'
import { useControlador } from '#nav/routes/pagina'
import { avisoError } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearFechaHora } from '#ui/text/formato'
import { alcanceConteo, type Conteo } from './Conteo'
import { DialogoNuevoConteo, type NuevoConteo } from './DialogoNuevoConteo'
import { estadosConteo } from './estadosConteo'
import { obtenerConteos } from './ListaConteos'

/**
 * Handed to useControlador uncalled, as obtenerConteos is to the list, so loading this module
 * doesn't touch the counts yet.
 */
const nuevaLista = () =>
  new ListaFiltrada<Conteo>({
    fuente: obtenerConteos,
    // The number is searched as text, and the scope in the same words that the title of the row
    // uses.
    texto: conteo => [String(conteo.idConteo), alcanceConteo(conteo), conteo.usuario, conteo.observaciones],
    ordenes: { fecha: { etiqueta: 'Más recientes', por: ({ creadoEn }) => creadoEn, descendente: true } },
    filtros: estadosConteo.filtros,
  })

const abrir = (conteo: Conteo) => abrirRegistro('/almacen/conteo-detalle', conteo)

async function nuevo() {
  const pedido = await abrirDialogo<NuevoConteo>(
    cerrar => <DialogoNuevoConteo cerrar={cerrar} />,
    'nuevo-conteo',
  )
  // Closing the dialog without an answer creates nothing.
  if (!pedido) return
  try {
    const { nombreDepartamento, observaciones, anaquel } = pedido
    // Has to come before abrir, which needs the record that this gives back.
    const conteo = await obtenerConteos().crear(nombreDepartamento, observaciones, anaquel)
    await abrir(conteo)
    return conteo
  } catch (error) {
    // The failure is told here and not thrown on, so the caller gets undefined, just as after a
    // cancelled dialog.
    await avisoError(`No se pudo crear el conteo: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
  }
}

/** Count the goods and put the stock right. */
export default observer(function PantallaConteos() {
  const lista = useControlador('ControladorConteos', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Conteo físico"
      icono="fact_check_outlined"
      registros={['conteo', 'conteos']}
      pista="Buscar por número, departamento, anaquel u observaciones"
      alta={{ etiqueta: 'Nuevo conteo', alPresionar: nuevo }}
      nombre={({ idConteo }) => `Conteo #${idConteo}`}
      alAbrir={abrir}
      dibujar={conteo => (
        <FilaLista
          {...estadosConteo.fila(conteo)}
          titulo={`Conteo #${conteo.idConteo} · ${alcanceConteo(conteo)}`}
          datos={[
            conteo.creadoEn && formatearFechaHora(conteo.creadoEn),
            conteo.usuario,
            conteo.observaciones,
            conteo.cerradoEn && `Cerrado ${formatearFechaHora(conteo.cerradoEn)}`,
            conteo.totalLineas === 0 && 'Sin artículos en este alcance',
          ]}
          cifra={`${conteo.contados} de ${conteo.totalLineas}`}
          parte={conteo.contados / (conteo.totalLineas || 1)}
        />
      )}
      vacio={{
        titulo: 'Aún no hay conteos',
        mensaje:
          'Crea un conteo de todo o de un departamento, captura lo contado y al cerrar se ajustan las diferencias.',
      }}
    />
  )
})
