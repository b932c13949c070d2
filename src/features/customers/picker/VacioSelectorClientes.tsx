/*
 * Fills the picker's list when there is nothing to show in it. It tells an empty list of customers
 * from a search without matches, by icon, heading and advice, and may offer to add the customer
 * who was looked for.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { avisoPrimeraDescarga } from '#data/sync/avisoCatalogo'
import { Boton } from '#ui/fields/Boton'
import { porTema } from '#ui/porTema'
import { velo } from '#ui/temas'
import { Icono } from '#ui/text/Icono'

const Lugar = styled('div')(
  porTema(({ palette }) => ({
    padding: 32,
    textAlign: 'center',
    '& .sello': {
      display: 'inline-grid',
      placeItems: 'center',
      width: 72,
      height: 72,
      marginBottom: 16,
      borderRadius: '50%',
      backgroundColor: velo(palette.marca.acento, 0.12),
      color: palette.primary.main,
    },
    '& h2': { margin: 0, fontSize: 16, fontWeight: 700 },
    '& p': { margin: '6px 0 18px', fontSize: 14, color: palette.text.secondary },
  })),
)

interface PropsVacio {
  /** The business has no customers at all; else a search found none. */
  sinClientes: boolean
  /** Whom the search looked for. */
  buscado?: string
  /**
   * Left out where the picker may not create; then there is no button in either case.
   */
  alAgregar?: () => unknown
}

/**
 * A notice from `avisoPrimeraDescarga` replaces the heading alone; icon and advice still go by
 * `sinClientes`. The button needs an empty list or a searched text: "ana" gives «ana» in its
 * label, no text gives "Agregar cliente".
 */
export const VacioSelectorClientes = observer(({ sinClientes, buscado = '', alAgregar }: PropsVacio) => {
  return (
    <Lugar>
      <span className="sello">
        <Icono nombre={sinClientes ? 'person_off_outlined' : 'search_off_rounded'} tamano={34} />
      </span>
      <h2>
        {avisoPrimeraDescarga() ?? (sinClientes ? 'Aún no hay clientes' : 'No encontramos coincidencias')}
      </h2>
      <p>
        {sinClientes
          ? 'Crea el primero para usarlo en ventas y hojas de trabajo.'
          : 'Prueba otro alias, nombre o ID.'}
      </p>
      {(sinClientes || buscado) && alAgregar && (
        <Boton
          etiqueta={buscado ? `Agregar «${buscado}»` : 'Agregar cliente'}
          icono="person_add_alt_1_rounded"
          variante="relleno"
          alPresionar={alAgregar}
        />
      )}
    </Lugar>
  )
})
