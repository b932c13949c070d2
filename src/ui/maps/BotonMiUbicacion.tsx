import { observer } from 'mobx-react-lite'
import { BotonIcono } from '../fields/BotonIcono'
import type { SelectorLugar } from './SelectorLugar'

/** Puts the place of a map where this device is. */
export const BotonMiUbicacion = observer(({ selector }: { selector: SelectorLugar }) => (
  <BotonIcono
    icono="my_location"
    etiqueta="Mi ubicación"
    tamano={22}
    ocupado={selector.ubicando}
    alPresionar={selector.ubicar}
  />
))
