import { compareStructural, reaction, when } from 'mobx'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { descartarRegistro } from '#data/sync/cuidarCola'
import { leerEntradaOutbox } from '#data/sync/EntradaOutbox'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { MOTIVOS } from './cambiarSucursales'

const dentro = () => buscar('EstadoSesion').tieneSesion && buscar('ListaSucursales').cargada

/** Where this till stands is the till's affair, whoever works at it: it is asked once, and told when others change it. */
export function vigilarSucursal(): () => void {
  const preferencias = buscar('PreferenciasApp')
  const sucursales = buscar('ListaSucursales')
  const sincronizacion = buscar('ServicioSincronizacion')
  const soltar = [
    reaction(
      () => dentro() && !preferencias.sucursalOperativa && sucursales.activas.length > 1,
      falta => falta && void preguntar(),
      { fireImmediately: true },
    ),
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
      lista => lista && void reponerRechazadas().catch(() => {}),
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

/** Not over a ticket that somebody is working on. Whoever closes it stays where the till stands. */
async function preguntar() {
  await when(() => navegador.tope?.nombre === '/')
  const { activas, aqui } = buscar('ListaSucursales')
  const elegida = await elegirOpcion(
    '¿En qué sucursal está este equipo?',
    activas.map(({ idUuid, nombre }) => ({ valor: idUuid, etiqueta: nombre, icono: 'storefront_outlined' })),
    aqui.idUuid,
  )
  await buscar('PreferenciasApp').cambiar({ sucursalOperativa: elegida ?? aqui.idUuid })
}

/** The cloud knows of goods or branches that this device doesn't: its branch comes back, and the user learns why. */
async function reponerRechazadas() {
  const filas = await exigirBase().consultar(
    "SELECT * FROM outbox WHERE op LIKE 'sucursal.%' AND estado IN ('error', 'conflicto') AND error LIKE '%(%'",
  )
  for (const entrada of filas.map(leerEntradaOutbox)) {
    const motivo = Object.entries(MOTIVOS).find(([codigo]) => entrada.error?.includes(`(${codigo})`))
    if (!motivo) continue
    await descartarRegistro(entrada)
    mostrarBannerAviso({
      titulo: 'Sucursales',
      mensaje: motivo[1],
      tono: 'error',
      segundos: 20,
      insiste: true,
    })
    buscar('ServicioSincronizacion').sincronizar()
  }
}
