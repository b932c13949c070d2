import { pedirPermiso } from '#business/consent/pedirPermiso'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { obtenerRefacciones } from '../IndiceRefacciones'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { etiquetaVehiculo } from '../textos'

type Datos = Omit<VehiculoCatalogo, 'idUuid'>

/** What makes two vehicles of the list the same one, whatever their version is called. */
export const claveVehiculo = ({ segmento, marca, modelo, anioDesde, anioHasta, motor }: Datos): string =>
  [segmento, marca, modelo, anioDesde, anioHasta, motor]
    .map(valor => String(valor).trim().toUpperCase())
    .join('|')

export const mismoVehiculo = (vehiculo: Datos): VehiculoCatalogo | undefined => {
  const clave = claveVehiculo(vehiculo)
  return obtenerRefacciones().vehiculos.todos.find(otro => claveVehiculo(otro) === clave)
}

const pedir = (vehiculo: Datos) =>
  pedirPermiso('acc.articulos.mutar', { titulo: 'Catálogo vehicular', lineas: [etiquetaVehiculo(vehiculo)] })

/** Nothing where nobody agreed. `visto`: as the user found it. */
export async function guardarVehiculo(
  vehiculo: VehiculoCatalogo,
  visto?: VehiculoCatalogo,
): Promise<VehiculoCatalogo | undefined> {
  return (await pedir(vehiculo)) && obtenerRefacciones().vehiculos.guardar(vehiculo, visto)
}

/** Out of the list, or back in it; parts that name it still do. */
export async function ocultarVehiculo(vehiculo: VehiculoCatalogo, oculto = true): Promise<void> {
  const ahora = await guardarVehiculo({ ...vehiculo, oculto }, vehiculo)
  if (!ahora) return
  const que = `${vehiculo.marca} ${vehiculo.modelo}`
  mostrarAviso(
    'Catálogo vehicular',
    `${que} ${oculto ? 'ya no aparece' : 'aparece otra vez'} en tu catálogo`,
    {
      accion: oculto ? { etiqueta: 'Deshacer', alPresionar: () => ocultarVehiculo(ahora, false) } : undefined,
    },
  )
}
