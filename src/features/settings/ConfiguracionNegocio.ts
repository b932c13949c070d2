import { compareStructural, reaction } from 'mobx'
import {
  CLAVE_EMPRESA,
  CLAVE_LOGO,
  CLAVE_MODULOS,
  CLAVE_PREFERENCIAS,
  CLAVE_VENTAS,
  loQueDice,
} from '#data/access/quienDecide'
import { esAjuste } from '#data/database/indices'
import { leerTexto } from '#data/database/valores'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { NOMBRE_NEGOCIO, type NombreAjuste } from '#data/settings/ajustes'
import { ajustesDeEmpresa, empresaDeFila } from '#data/settings/Empresa'
import type { Registro } from '#data/sync/Coleccion'
import { idFilaUnica } from '#data/sync/filasUnicas'
import { hayConexion } from '#data/sync/MonitorConexion'
import { decideAjuste } from '#nav/access/permisos'
import { crearTurno } from '#platform/crearTurno'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { avisarSiSoloAqui } from './avisarSiSoloAqui'
import { traerLogo } from './company/logoCompartido'
import { preferenciasPersona } from './ListaPreferencias'
import { adoptarPreferencias, DE_TODOS, DEL_USUARIO, leerPreferencias } from './preferenciasCompartidas'

declare module '#registry' {
  interface Servicios {
    ConfiguracionNegocio: ConfiguracionNegocio
  }
}

/** A setting that all devices of a business share. */
interface FilaConfiguracion extends Registro {
  readonly clave: string
  /** When the cloud took it; empty before it did. */
  readonly subida?: string
  readonly valor: Readonly<Record<string, unknown>>
}

const NOMBRES = new Map([
  [CLAVE_EMPRESA, 'Datos del negocio'],
  [CLAVE_MODULOS, 'Módulos'],
  [CLAVE_VENTAS, 'Ventas y documentos'],
])

/** What the owner sets on one device holds on the others: the data of the business and its modules. */
export class ConfiguracionNegocio extends RegistrosNube<FilaConfiguracion> {
  private readonly enTurno = crearTurno()
  private readonly finales = [
    reaction(nombreDeLaCuenta, ponerNombre, { fireImmediately: true }),
    reaction(() => this.valorDe(CLAVE_EMPRESA), aplicarDatos, {
      equals: compareStructural,
      fireImmediately: true,
    }),
    reaction(() => this.valorDe(CLAVE_MODULOS), aplicarModulos, {
      equals: compareStructural,
      fireImmediately: true,
    }),
    reaction(
      () => this.valorDe(CLAVE_VENTAS),
      valor => adoptarPreferencias(DE_TODOS, valor),
      {
        equals: compareStructural,
        fireImmediately: true,
      },
    ),
    reaction(
      // Where the line broke just then, it comes once that is back.
      () => ({ logo: this.valorDe(CLAVE_LOGO), enLinea: hayConexion() }),
      ({ logo }) => traerLogo(logo),
      { equals: compareStructural, fireImmediately: true },
    ),
    reaction(
      () => this.valorDe(clavePreferencias()) ?? preferenciasPersona().propias,
      valor => adoptarPreferencias(DEL_USUARIO, valor),
      {
        equals: compareStructural,
        fireImmediately: true,
      },
    ),
  ]

  constructor() {
    super({
      tabla: 'configuracion',
      tipo: 'configuracion',
      titulo: 'Ajustes',
      nombre: ({ clave }) =>
        NOMBRES.get(clave) ?? (clave.startsWith(CLAVE_PREFERENCIAS) ? 'Tus preferencias' : ''),
      // Entries that have their own UUID in their key are records of other areas, thousands of them.
      es: ({ id, clave }) => leerTexto(clave) !== '' && !leerTexto(clave).includes(leerTexto(id)),
      donde: esAjuste,
      indice: { nombre: 'idx_sync_hecho_ajuste', clave: 'id', desde: '' },
      leer: campos => ({
        idUuid: leerTexto(campos.id),
        clave: leerTexto(campos.clave),
        subida: leerTexto(campos.actualizado_en),
        valor: loQueDice(campos),
      }),
      escribir: ({ clave, valor }) => ({ ...valor, clave }),
      claves: { clave: ({ clave }) => [clave] },
    })
    buscar('ServicioModulos').alGuardar = this.alCambiarModulos
    buscar('PreferenciasApp').subir = this.publicarCambios
  }

  /** Once the cloud has told what it has, a user without settings there gets those of this device. */
  compartirPreferencias() {
    const sincronizacion = buscar('ServicioSincronizacion')
    const terminar = reaction(
      () => this.cargada && sincronizacion.alDia && clavePreferencias(),
      clave => clave && !this.valorDe(clave) && void this.publicarPreferencias(),
    )
    this.finales.push(terminar)
  }

  private publicarCambios = async (nombres: readonly NombreAjuste[]): Promise<void> => {
    const cambiaron = ({ nombre }: { nombre: NombreAjuste }) => nombres.includes(nombre)
    const comunes = DE_TODOS.filter(cambiaron)
    const propias = DEL_USUARIO.filter(cambiaron)
    await Promise.all([
      propias.length > 0 && this.publicarPreferencias(propias),
      comunes.length > 0 && this.publicarReglas(leerPreferencias(comunes)),
    ])
  }

  private publicarReglas = async (reglas: FilaConfiguracion['valor']) => {
    await this.carga
    if (decideAjuste(CLAVE_VENTAS)) await this.fijarParte(CLAVE_VENTAS, reglas)
  }

  /** Until the cloud has told what it has, they could be older than those of another device. */
  private publicarPreferencias = async (cambiadas: typeof DEL_USUARIO = []): Promise<void> => {
    await this.carga
    const clave = clavePreferencias()
    if (clave && !decideAjuste(clave))
      return cambiadas.length ? preferenciasPersona().cambiar(leerPreferencias(cambiadas)) : undefined
    const conocidas = this.valorDe(clave) ?? buscarOpcional('ServicioSincronizacion')?.alDia
    if (clave && conocidas) await this.fijarParte(clave, leerPreferencias(DEL_USUARIO))
  }

  /** Also for a new account, whose owner chose his modules before he had one. */
  publicarModulos = async (): Promise<void> => {
    if (!decideAjuste(CLAVE_MODULOS)) return
    const { ajustes, giro } = buscar('ServicioModulos')
    await this.fijar(CLAVE_MODULOS, { ...ajustes, tipo_negocio: giro ?? null })
  }

  /** On a new device the others are only supposed: all together they would take the place of those that the shop has. */
  private alCambiarModulos = async (cambios: FilaConfiguracion['valor']): Promise<void> => {
    if (!nubeCallaAun()) return this.publicarModulos()
    if (decideAjuste(CLAVE_MODULOS)) await this.fijarParte(CLAVE_MODULOS, cambios)
  }

  async fijar(clave: string, valor: FilaConfiguracion['valor']): Promise<void> {
    await this.carga
    const idUuid = this.vigente(clave)?.idUuid ?? idFilaUnica(buscar('BaseLocal').claveEmpresa ?? '', clave)
    await this.guardar({ idUuid, clave, valor })
    avisarSiSoloAqui()
  }

  /** Only what was changed: the rest of that entry stays as it is, also what another till has just set. */
  fijarParte = (clave: string, cambios: FilaConfiguracion['valor']): Promise<void> =>
    this.enTurno(async () => {
      await this.carga
      await this.fijar(clave, { ...this.valorDe(clave), ...cambios })
    })

  override alCerrar() {
    for (const terminar of this.finales) terminar()
    super.alCerrar()
  }

  valorDe(clave: string) {
    return this.cargada ? this.vigente(clave)?.valor : undefined
  }

  /** Where the cloud has the setting twice, all devices take the one that changed last. */
  private vigente(clave: string): FilaConfiguracion | undefined {
    const filas = this.por('clave', clave)
    return filas.length < 2 ? filas[0] : filas.toSorted(masReciente)[0]
  }
}

const masReciente = (a: FilaConfiguracion, b: FilaConfiguracion) =>
  (b.subida ?? '').localeCompare(a.subida ?? '') || a.idUuid.localeCompare(b.idUuid)

/** The shop has an account, and this device has never heard what is set there. */
function nubeCallaAun(): boolean {
  const nube = buscarOpcional('ServicioSincronizacion')
  return Boolean(nube?.puedeSincronizar && !nube.conAjustes && !nube.ultimaDescarga)
}

/** Those of whoever is signed in. */
function clavePreferencias(): string {
  const { token, usuarioActual } = buscar('EstadoSesion')
  return token ? `${CLAVE_PREFERENCIAS}${usuarioActual.usuario}` : ''
}

/** A shop that nobody has named here is called as its account calls it. */
const nombreDeLaCuenta = () =>
  buscar('EstadoSesion').token && buscar('PreferenciasApp').empresaNombre === NOMBRE_NEGOCIO
    ? buscar('EstadoAcceso').nombreNegocio
    : ''

const ponerNombre = (empresaNombre: string) =>
  empresaNombre && void buscar('PreferenciasApp').cambiar({ empresaNombre }, { subir: false })

function aplicarDatos(valor: FilaConfiguracion['valor'] | undefined) {
  const datos = empresaDeFila(valor ?? {})
  if (datos.nombreEmpresa) void buscar('PreferenciasApp').cambiar(ajustesDeEmpresa(datos), { subir: false })
}

function aplicarModulos(valor: FilaConfiguracion['valor'] | undefined) {
  if (!valor) return
  const { tipo_negocio, ...ajustes } = valor
  if (!Object.values(ajustes).some(encendido => typeof encendido === 'boolean')) return
  buscar('ServicioModulos').adoptar(ajustes, tipo_negocio === undefined ? undefined : leerTexto(tipo_negocio))
  void plataforma().preferencias.guardar('onboarding.completado', true)
}
