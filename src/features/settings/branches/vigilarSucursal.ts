import { compareStructural, reaction, when } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { reponerRechazadas } from './reponerRechazadas'

const dentro = () => buscar('EstadoSesion').tieneSesion && buscar('ListaSucursales').cargada
/** Nobody has said yet in which of several this till stands. */
const seIgnora = () =>
  dentro() && !buscar('PreferenciasApp').sucursalOperativa && buscar('ListaSucursales').activas.length > 1

/** Where this till stands is the till's affair, whoever works at it: it is asked once, and told when others change it. */
export function vigilarSucursal(): () => void {
  const preferencias = buscar('PreferenciasApp')
  const sucursales = buscar('ListaSucursales')
  const sincronizacion = buscar('ServicioSincronizacion')
  const soltar = [
    reaction(seIgnora, falta => falta && void preguntar(), { fireImmediately: true }),
    reaction(
      () => (dentro() ? { elegida: preferencias.sucursalOperativa, aqui: sucursales.aqui } : undefined),
      (ahora, antes) => {
        if (!ahora?.elegida || (antes && antes.elegida !== ahora.elegida)) return
        const { elegida, aqui } = ahora
        const cerrada = aqui.idUuid !== elegida.toLowerCase()
        if (cerrada || (antes && antes.aqui.idUuid !== aqui.idUuid)) avisar(aqui.nombre, cerrada)
        // One that was only closed may open again; nobody will ever find the other.
        if (cerrada && !sucursales.porUuid(elegida) && sucursales.todos.length)
          void preferencias.cambiar({ sucursalOperativa: aqui.idUuid })
      },
      { fireImmediately: true, equals: compareStructural },
    ),
    reaction(
      () => !sincronizacion.enCurso && dentro() && baseLocalAbierta(),
      lista => lista && void explicarRechazos().catch(() => {}),
    ),
  ]
  return () => {
    for (const uno of soltar) uno()
  }
}

function avisar(nombre: string, cerrada: boolean) {
  mostrarBannerAviso({
    titulo: cerrada ? 'La sucursal de este equipo se cerró' : 'Cambio de sucursal',
    mensaje: `Este equipo opera ahora en «${nombre}».`,
    tono: 'aviso',
    segundos: 20,
    insiste: true,
  })
}

/** Not over a ticket that somebody is working on. Whoever closes it hasn't answered: the next one to come in is asked again. */
async function preguntar() {
  await when(() => navegador.tope?.nombre === '/' || !seIgnora())
  if (!seIgnora()) return
  const { activas } = buscar('ListaSucursales')
  const elegida = await elegirOpcion(
    '¿En qué sucursal está este equipo?',
    // None is marked: only who stands there knows it, and goods of the wrong one would be sold.
    activas.map(({ idUuid, nombre }) => ({ valor: idUuid, etiqueta: nombre, icono: 'storefront_outlined' })),
  )
  if (elegida) await buscar('PreferenciasApp').cambiar({ sucursalOperativa: elegida })
}

/** What the cloud has refused comes back as it was, and the user learns why. */
async function explicarRechazos() {
  const motivos = await reponerRechazadas()
  for (const mensaje of motivos)
    mostrarBannerAviso({ titulo: 'Sucursales', mensaje, tono: 'error', segundos: 20, insiste: true })
  if (motivos.length) void buscar('ServicioSincronizacion').sincronizar()
}
