import { vi } from 'vitest'
import { NubeInsegura } from './NubeInsegura'

/** For tests: devices of one shop, each with modules and a database of its own, and the cloud between them. */
export function nuevaTienda() {
  const nube = new NubeInsegura(() => 0)
  nube.fallas = 0
  return {
    nube,
    /** `nombre`: by which the others know whose drawer has the money. `traer` imports what the test needs of this device besides. */
    async equipo<T extends object = object>(
      opciones: {
        nombre?: string
        usuario?: string
        modulos?: Record<string, boolean>
        traer?: () => Promise<T>
      } = {},
    ) {
      vi.resetModules()
      const { abrirCaja, responder, ultimoAviso } = await import('#features/pos/pruebas')
      const { receptores } = await import('#app/receptores')
      const { ServicioSincronizacion } = await import('#data/sync/ServicioSincronizacion')
      const { registrar, buscar } = await import('#registry')
      const { ponerDocumento } = await import('#features/pos/abrirDocumento')
      const { cancelarVenta } = await import('#features/sales/changes/cancelarVenta')
      const { pedirPermiso } = await import('#business/consent/pedirPermiso')
      const { cambiarEstadoCotizacion } = await import('#features/sales/changes/puertas')
      const { ServicioArticulos } = await import('#features/catalogue/ServicioArticulos')
      const { avisarCoincidencias } = await import('#features/sales/avisarCoincidencias')
      const { ServicioCaja } = await import('#features/sales/cash/ServicioCaja')
      const { compartirDeAntes } = await import('#features/sales/changes/compartirDeAntes')
      const { perfilDeRol } = await import('#nav/access/PerfilAcceso')
      const abierta = await abrirCaja({ modulos: opciones.modulos })
      const usuario = opciones.usuario ?? 'ana'
      buscar('EstadoSesion').abrirSesionNube('t', { idUsuario: 1, usuario, rol: 'dueno' })
      const { nombre } = opciones
      if (nombre)
        registrar('ServicioRedLocal', {
          config: { modo: 'nubeDirecto' },
          origenActual: { origenEquipoId: nombre, origenNombre: nombre },
        } as never)
      const linea = { sinRed: false }
      const sync = registrar(
        'ServicioSincronizacion',
        new ServicioSincronizacion(receptores, nube.linea(linea)),
      )
      await registrar('ServicioCaja', new ServicioCaja()).lectura
      avisarCoincidencias()
      return {
        ...abierta,
        ...((await opciones.traer?.()) as T),
        linea,
        responder,
        ultimoAviso,
        buscar,
        cambiarEstadoCotizacion,
        compartirDeAntes,
        crearArticulo: (nombre: string, precioVenta: number) =>
          new ServicioArticulos().crearArticuloLocal({ nombre, precioVenta }, { deltaStock: 50 }),
        /** From now on somebody works here who has to ask. */
        comoVendedor: () => buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR')),
        ponerDocumento,
        async cancelar(uuid: string) {
          const venta = await buscar('ServicioVentas').cargarVentaLocal(uuid)
          await cancelarVenta(venta!, (await pedirPermiso('acc.ventas.cancelar', { lineas: [] }))!)
        },
        /** Takes an open quote to the till. */
        async retomar(uuid: string) {
          const documento = await buscar('ServicioVentas').cargarVentaLocal(uuid)
          if (documento) await ponerDocumento(abierta.caja, documento, 'continuar')
        },
        /** What was done here goes up, what others did comes. */
        sincronizar: () => sync.sincronizar({ bajar: true, forzar: true }),
      }
    },
  }
}

export type Equipo = Awaited<ReturnType<ReturnType<typeof nuevaTienda>['equipo']>>
