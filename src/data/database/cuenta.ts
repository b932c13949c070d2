import { acceso as puerta } from '#data/access/acceso'
import { negocioDeOrigen } from '#data/backup/negocioDeOrigen'
import { borrarArchivosDeOtros, borrarArchivosNegocio } from '#data/media/archivosNegocio'
import { anotarSiHayPin } from '#data/session/CuentasDelEquipo'
import { tieneCandado } from '#data/session/claveCuenta'
import { darPorConfigurado, olvidarOtrosNegocios } from '#data/settings/PreferenciasNegocio'
import { empezarEnOtraNube } from '#data/sync/pedirSubirTodo'
import { SIN_NOTICIA } from '#data/sync/sinNoticia'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { CLAVE_SIN_CUENTA, mismaClaveEmpresa, sanearClaveEmpresa } from './archivosBase'
import { baseLocalAbierta, exigirBase } from './BaseLocal'
import { hayTrabajo } from './hayTrabajo'
import { EN_CAMINO, llevarConsigo } from './trabajoEnCamino'

/** What the cloud doesn't have yet. */
export interface SinSubir {
  cambios: number
  /** Photos and papers. */
  medios: number
  /** New sales among them, and how much they come to. */
  ventas: number
  importe: number
  /** Of these the cloud is said to have them, but hasn't told so. */
  porConfirmar: number
}

/** The business that is to leave this device. */
export interface NegocioAnterior {
  contar(): Promise<SinSubir>
  /** Does this while its data are open, whatever else is open now. */
  abierto<T>(hacer: (base: BaseAbierta) => Promise<T>): Promise<T>
}

/** What the user is asked before an account comes into this device. Only a clear yes answers true. */
export interface PreguntasCuenta {
  /** The work done without an account joins this new one. */
  pasarTrabajo(): Promise<boolean>
  /** It stays apart on this device. */
  guardarTrabajoAparte(): Promise<boolean>
  /** Whoever comes in hasn't opened this device yet: he knows its PIN, or leaves what lies behind it alone. */
  pinDelEquipo(): Promise<boolean>
  /** Another business was here; its data on this device go, and with them what its cloud doesn't have. */
  otroNegocio(anterior: NegocioAnterior): Promise<boolean>
}

const SIN_SUBIR = `
  SELECT COUNT(*) cambios, COUNT(v.localId) ventas, TOTAL(v.payloadJson ->> '$.total') importe,
    COUNT(*) FILTER (WHERE o.estado = 'hecho') porConfirmar
  FROM outbox o LEFT JOIN venta_local v ON o.op = 'venta.crear' AND v.localId = o.localId
  WHERE o.entityType <> 'medio' AND (o.estado <> 'hecho' OR ${SIN_NOTICIA})`

const negocioAnterior = (clave: string): NegocioAnterior => ({
  async abierto(hacer) {
    const base = buscar('BaseLocal')
    const { claveEmpresa } = base
    await base.abrir(clave)
    try {
      return await hacer(exigirBase())
    } finally {
      await base.abrir(claveEmpresa)
    }
  },
  contar() {
    return this.abierto(async base => {
      const [fila] = await base.consultar<Omit<SinSubir, 'medios'> & FilaSql>(SIN_SUBIR)
      return { ...fila!, medios: (await buscarOpcional('SincronizadorMedia')?.contar()) ?? 0 }
    })
  },
})

/** Its owner works here now, or nobody ever locked it. */
async function estaAbierto(): Promise<boolean> {
  const { tieneSesion, usuarioActual } = buscar('EstadoSesion')
  if (tieneSesion && usuarioActual.rol === 'ADMINISTRADOR') return true
  return !buscar('EstadoAcceso').tieneClaveLocal && !(await tieneCandado())
}

/**
 * Opens the database of an account that signs in and ties this device to it. Everything is asked before anything is
 * done: after a no (false) or a failure the former database is open, as it was. `soltarSesion` puts the former session aside,
 * which must bring nothing into these data; what it answers takes it up again. With `alDejarAparte`, whoever doesn't want his work in
 * the account may come in without it.
 */
export async function vincularBaseLocalCuenta(
  cuenta: string,
  preguntas: PreguntasCuenta,
  {
    traerTrabajoLocal: traer = false,
    alDejarAparte,
    soltarSesion = () => () => {},
  }: { traerTrabajoLocal?: boolean; alDejarAparte?: () => void; soltarSesion?: () => () => void } = {},
): Promise<boolean> {
  const [base, acceso] = [buscar('BaseLocal'), buscar('EstadoAcceso')]
  const clave = cuenta.trim()
  // Behind the lock screen nothing is open yet. A damaged file of the former account keeps nobody out of this one.
  if (!base.base) await base.abrir(acceso.cuentaLigada).catch(() => {})
  const antes = base.claveEmpresa ?? CLAVE_SIN_CUENTA
  const conTrabajo = clave !== '' && antes === CLAVE_SIN_CUENTA && (await hayTrabajo())
  const anterior = acceso.cuentaLigada.trim() || acceso.ultimoTenantLocal.trim()
  const otroNegocio = clave !== '' && anterior !== '' && !mismaClaveEmpresa(clave, anterior)

  const origen = conTrabajo ? await negocioDeOrigen(baseLocalAbierta()) : undefined
  // A backup of this very business was restored here before its owner signed in.
  const regresa = origen !== undefined && mismaClaveEmpresa(origen, clave)
  const quiere = !conTrabajo || !traer || regresa || (await preguntas.pasarTrabajo())
  if (!quiere && !alDejarAparte) return false
  const traerTrabajoLocal = traer && quiere
  const pasar = conTrabajo && (traerTrabajoLocal || regresa) && !(await base.tieneArchivo(clave))
  if (conTrabajo && !pasar && !(await preguntas.guardarTrabajoAparte())) return false
  if (!quiere) alDejarAparte?.()
  // How much the former business sold is for nobody else to read, nor are its data to take along.
  if ((pasar || otroNegocio) && !(await estaAbierto()) && !(await preguntas.pinDelEquipo())) return false
  if (otroNegocio && !(await preguntas.otroNegocio(negocioAnterior(anterior)))) return false

  const { cuentaLigada, ultimoTenantLocal, trabajoAparte } = acceso
  // A new account goes on with the name, the modules and the settings that its owner has chosen here.
  const sigue =
    (traerTrabajoLocal || regresa) &&
    antes === CLAVE_SIN_CUENTA &&
    clave !== '' &&
    !(await base.tieneArchivo(clave))
  if (sigue) {
    await borrarArchivosNegocio(sanearClaveEmpresa(clave))
    await plataforma().preferencias.guardar(EN_CAMINO, [antes, sanearClaveEmpresa(clave)])
    await llevarConsigo(antes, sanearClaveEmpresa(clave))
  }
  const retomarSesion = soltarSesion()
  const pasado = pasar && (await base.pasarA(clave))
  try {
    if (clave && !traerTrabajoLocal) await darPorConfigurado(sanearClaveEmpresa(clave))
    await base.abrir(clave)
    if (sigue) await buscarOpcional('ServicioRedLocal')?.seguirCon(sanearClaveEmpresa(clave))
    if (clave) {
      const aparte = antes === CLAVE_SIN_CUENTA ? conTrabajo && !pasado : trabajoAparte
      await acceso.fijar({ cuentaLigada: clave, ultimoTenantLocal: clave, trabajoAparte: aparte })
      await plataforma().preferencias.quitar(EN_CAMINO)
    }
    if (otroNegocio) {
      // Its people go first: where they may not, its data stay.
      await puerta().olvidarNegocio(anterior, clave)
      const quedan = await puerta().vendedores(traerTrabajoLocal ? CLAVE_SIN_CUENTA : clave)
      await acceso.fijar({ tieneUsuarios: quedan.length > 0 })
      await anotarSiHayPin()
    }
    if (pasado) await empezarEnOtraNube(exigirBase(), clave)
  } catch (error) {
    if (sigue) await llevarConsigo(sanearClaveEmpresa(clave), antes)
    await (pasado ? base.pasarA(antes) : base.abrir(antes))
    await acceso.fijar({ cuentaLigada, ultimoTenantLocal, trabajoAparte }).catch(() => {})
    await plataforma()
      .preferencias.quitar(EN_CAMINO)
      .catch(() => {})
    retomarSesion()
    throw error
  }
  if (otroNegocio) {
    await base.purgarOtrasEmpresas(clave)
    const quedan = [CLAVE_SIN_CUENTA, sanearClaveEmpresa(clave)]
    await olvidarOtrosNegocios(quedan)
    await borrarArchivosDeOtros(quedan)
    await buscar('EstadoBloqueo').olvidar()
  }
  return true
}
