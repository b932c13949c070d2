/*
 * Offers the further ways to fill a ticket or to set it aside: free product, kit, preloaded list,
 * hold, resume and another ticket. The state of the till decides which actions go into one list,
 * which is drawn as a row of buttons on a wide screen and folded into a menu on a narrow one.
 */
import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { type AccionEncabezado, accionesDe } from '#ui/pages/accionesEncabezado'
import { usePantallaAncha } from '#ui/pantalla'
import type { ControladorVenta } from '../ControladorVenta'
import { continuarEnEspera, dejarEnEspera, sePuedeApartar } from '../enEspera'

/** What else can go into the document, and where it can go. */
export const OtrasCapturas = observer(
  ({ caja, agregarLibre }: { caja: ControladorVenta; agregarLibre: () => unknown }) => {
    const { conjuntos, buscador } = caja
    const ancha = usePantallaAncha()
    const { notaCredito } = caja.actual
    // Wrapped in computed so that this row redraws when the yes or no flips, and not at each
    // change of what sePuedeApartar reads.
    const seAparta = computed(() => sePuedeApartar(caja)).get()
    // A condition that fails leaves false in its place, and the code below counts on getting back
    // nothing but actions. Resuming a sale has no condition, so the list is never empty.
    const otras = accionesDe<AccionEncabezado>([
      conjuntos.kits.length > 0 && {
        icono: 'inventory_2_outlined',
        etiqueta: 'Kit',
        // The search is left only after a truthy answer; otherwise it stays as it was.
        alPresionar: async () => (await conjuntos.elegirKit()) && buscador.dejar(),
      },
      conjuntos.ofrecePrecargas && {
        icono: 'checklist',
        etiqueta: 'Precarga',
        alPresionar: async () => (await conjuntos.elegirPrecarga()) && buscador.dejar(),
      },
      !notaCredito && {
        icono: 'pause',
        etiqueta: seAparta ? 'Dejar venta actual en espera' : 'Agrega artículos para dejar en espera',
        habilitado: seAparta,
        alPresionar: () => dejarEnEspera(caja),
      },
      {
        icono: 'playlist_play',
        etiqueta: 'Continuar venta en espera o cotización abierta',
        alPresionar: () => continuarEnEspera(caja),
      },
      !ancha && { icono: 'post_add', etiqueta: 'Otro ticket', alPresionar: caja.nuevaPestana },
    ])
    return (
      <>
        <BotonIcono
          icono="edit_note_rounded"
          etiqueta="Producto libre (sin catálogo)"
          estilo="tonal"
          alPresionar={agregarLibre}
        />
        {ancha || otras.length === 1 ? (
          otras.map(({ icono, etiqueta, alPresionar, habilitado = true }) => (
            <BotonIcono
              key={icono}
              icono={icono}
              etiqueta={etiqueta}
              estilo={ancha ? 'tonal' : 'normal'}
              deshabilitado={!habilitado}
              alPresionar={alPresionar}
            />
          ))
        ) : (
          <MenuMasOpciones opciones={otras} />
        )}
      </>
    )
  },
)
