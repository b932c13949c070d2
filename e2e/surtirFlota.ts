/*
 * Fills the fleet with two vehicles and gives one of them a working day: a driver, an oil service,
 * an opened day sheet, a reported fault and a trail of positions. The same person and day run
 * through the assignment and the position, so that they belong together. The vehicle is saved
 * first, because the other records carry its id, and the fault needs the opened sheet.
 */
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { diaLocal } from '#features/fleet/diaLocal'
import { empacarPuntos } from '#features/fleet/empacarPuntos'
import { obtenerListaAsignaciones } from '#features/fleet/ListaAsignaciones'
import { obtenerListaFallos, obtenerListaHojasDia } from '#features/fleet/ListaHojasDia'
import { obtenerListaServicios } from '#features/fleet/ListaServicios'
import { obtenerListaUnidades } from '#features/fleet/ListaUnidades'
import { columnasUbicacion } from '#features/fleet/Ubicacion'
import { RolActual } from '#nav/access/RolActual'
import { buscarOpcional, registrar } from '#registry'

const MINUTO = 60_000
const PUNTOS = 120

/** A van that has driven around the town today, and a motorcycle that stayed. */
export async function surtirFlota() {
  // The owner does it, without an account.
  if (!buscarOpcional('EstadoSesion')) registrar('EstadoSesion', new EstadoSesion())
  // A role that is already registered is left as it is; only a new one is made administrator.
  if (!buscarOpcional('RolActual')) registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const [unidades, { yo }, dia] = [obtenerListaUnidades(), obtenerListaUsuarios(), diaLocal()]
  const van = await unidades.guardar(
    unidades.nuevo({
      nombre: 'Camioneta de reparto',
      marca: 'Nissan',
      modelo: 'NP300',
      anio: 2019,
      placas: 'GTO-48-21',
      odometroKm: 84_210,
      consumo: 9.8,
      color: 'Blanca',
      carroceria: 'PICKUP',
    }),
  )
  await unidades.guardar(
    unidades.nuevo({ nombre: 'Moto', placas: '7KLM2', odometroKm: 12_050, consumo: 3, carroceria: 'MOTO' }),
  )
  await obtenerListaAsignaciones().asignar(van.idUuid, yo, dia)
  const servicios = obtenerListaServicios()
  // 210 km below the van's odometer of 84,210, so the service lies in its past.
  const servicio = {
    unidad: van.idUuid,
    tipo: 'ACEITE',
    fecha: new Date(),
    odometroKm: 84_000,
    costo: 950,
  } as const
  await servicios.guardar(servicios.nuevo({ ...servicio, mecanico: 'Taller Ruiz' }))
  // The day opens at the same reading the van was saved with, so the two do not contradict each
  // other.
  const hoja = await obtenerListaHojasDia().abrir({
    unidad: van.idUuid,
    chofer: yo,
    odometroKm: 84_210,
    combustible: 75,
    aceiteOk: true,
    refrigeranteOk: true,
    observaciones: '',
  })
  const fallo = {
    titulo: 'Llanta trasera baja',
    descripcion: 'Se infló en la gasolinera',
    severidad: 'MEDIA',
  } as const
  await obtenerListaFallos().reportar(hoja, fallo)

  // The trail starts a minute ahead of the clock and has a point each second, so its last one lies
  // 179 seconds from now.
  const inicio = Date.now() + MINUTO
  const puntos = Array.from({ length: PUNTOS }, (_, i) => {
    // An angle in radians, from 0 to about 4.96. A full turn is 6.28, so the trail is an open arc
    // and not a ring. At i = 60 it is 2.5, which gives about 21.134 and -101.708.
    const vuelta = (i / PUNTOS) * 5
    return {
      latitud: 21.122 + 0.02 * Math.sin(vuelta),
      longitud: -101.684 + 0.03 * Math.cos(vuelta),
      ms: inicio + i * 1000,
      kmh: 35,
    }
  })
  // The newest point is spread into the row below, so the position, time and speed shown are those
  // of the trail's end.
  const ultimo = puntos.at(-1)!
  const fila = columnasUbicacion.escribir({
    idUuid: 'vivo',
    clase: 'vivo',
    persona: yo,
    idCuenta: '',
    dispositivo: 'telefono',
    equipo: 'MOVIL',
    dia,
    ...ultimo,
    puntos: empacarPuntos(puntos),
    km: 0,
    precision: 6,
    intervalo: 60,
    compartiendo: true,
  })
  const tabla = 'ubicaciones_usuario'
  // Stored directly as JSON under the fixed id 'vivo', which the row repeats inside, and not
  // through a list as the records above are.
  await guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', {
      tabla,
      id: 'vivo',
      json: JSON.stringify({ ...fila, id: 'vivo' }),
      updatedAt: dia,
    }),
  )
}
