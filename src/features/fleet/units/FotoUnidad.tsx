import { observer } from 'mobx-react-lite'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { InsigniaIcono } from '#ui/text/InsigniaIcono'
import type { Unidad } from '../ListaUnidades'
import { papelesDe } from '../papeles'

/** At the head of a vehicle's row. */
export const FotoUnidad = observer(({ unidad }: { unidad: Unidad }) => {
  const { portada } = papelesDe('flota_unidad', unidad.idUuid)
  return portada ? (
    <MiniaturaArticulo url={portada} lado={34} comoSigno />
  ) : (
    <InsigniaIcono icono="directions_car_outlined" />
  )
})
