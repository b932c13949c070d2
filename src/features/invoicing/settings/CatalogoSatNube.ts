/*
 * Keeps what the cloud reports of its SAT catalogue as observable state, and can ask the cloud to
 * renew it. Reading and renewing both pass through `pedir`, which lets one request run at a time
 * and turns an error into the text `falla`. The two getters derive their wording from the state,
 * the error and the flags, so a view has nothing to work out itself.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { mensajeDeError } from '#data/cloud/errores'
import { leerEnteroFlexible, leerFechaFlexible, leerObjeto, leerTexto } from '#data/database/valores'
import { sinConexion } from '#data/sync/MonitorConexion'
import { buscar } from '#registry'
import { avisarHecho, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaConHora } from '#ui/text/formato'

interface EstadoCatalogo {
  readonly prodServ: number
  readonly unidad: number
  readonly automatico: boolean
  /** On which the cloud renews it, where it says so. */
  readonly diaMes: number | undefined
  readonly enCurso: boolean
  readonly fecha?: Date
}

/**
 * A count that is absent or unreadable becomes 0, which the title then shows as an empty
 * catalogue.
 */
const activos = (conteos: unknown, catalogo: string) =>
  leerEnteroFlexible(leerObjeto(leerObjeto(conteos)[catalogo]).activos) ?? 0

/**
 * The two flags hold only for a real `true`; a text or a number counts as false.
 */
function leerEstadoCatalogo(respuesta: unknown): EstadoCatalogo {
  const { conteos, autoUpdate, diaMes, sincronizacionEnCurso, ultimoSync } = leerObjeto(respuesta)
  return {
    prodServ: activos(conteos, 'prodServ'),
    unidad: activos(conteos, 'unidad'),
    automatico: autoUpdate === true,
    diaMes: leerEnteroFlexible(diaMes),
    enCurso: sincronizacionEnCurso === true,
    fecha: leerFechaFlexible(leerObjeto(ultimoSync).fechaSync),
  }
}

/** The cloud's own copy of the tax authority's keys: how many it knows and since when. */
export class CatalogoSatNube {
  /**
   * Undefined until a first answer has been read. It is replaced as a whole and observed by
   * reference, so changing a field inside it would notify nobody.
   */
  estado: EstadoCatalogo | undefined
  falla = ''
  ocupado = false
  /**
   * Tells a renewal from a mere query, which `ocupado` can't: both set that one.
   */
  private actualizando = false

  constructor() {
    makeAutoObservable(this, { estado: observableRef }, { autoBind: true })
  }

  /**
   * Never rejects because of `hacer`: callers have to look at `falla` afterwards. A call while
   * another is under way returns at once without doing anything.
   */
  private async pedir(hacer: () => Promise<void>) {
    if (this.ocupado) return
    this.ocupado = true
    this.falla = ''
    try {
      // Thrown inside the try so that being offline ends up in `falla` like any other error, and
      // `ocupado` is released.
      if (sinConexion()) throw new Error('Sin internet para consultar catálogo SAT.')
      await hacer()
    } catch (error) {
      runInAction(() => {
        this.falla = mensajeDeError(error)
      })
    } finally {
      runInAction(() => {
        this.ocupado = false
      })
    }
  }

  /**
   * The state is assigned only after the whole answer has been read, so a failed query leaves the
   * previous one in place.
   */
  private leer = async () => {
    const estado = leerEstadoCatalogo(await new ClienteApi().get('/v1/sat/estado-catalogo'))
    runInAction(() => {
      this.estado = estado
    })
  }

  consultar(): Promise<void> {
    return this.pedir(this.leer)
  }

  /** It is large: the cloud takes minutes for it, and whoever wanted it may be elsewhere by then. */
  async actualizar(): Promise<void> {
    // `pedir` has the same guard, but returns silently: without this one, a second call would
    // clear `actualizando` during the first and announce a result it doesn't have.
    if (this.ocupado) return
    this.actualizando = true
    let dicho = ''
    await this.pedir(async () => {
      const respuesta = await new ClienteApi({ recepcion: 180_000 }).post('/v1/sat/actualizar-catalogo', {
        forzarDescarga: '1',
      })
      // It may only have begun.
      dicho = leerTexto(leerObjeto(respuesta).mensaje).trim()
      // Comes before the new reading, so that a failure of that reading can't skip it.
      buscar('ClavesSat').olvidarFaltantes()
      // It is done, also where nobody can say what has come of it.
      await this.leer().catch(() => {
        dicho ||= 'Catálogo actualizado'
      })
    })
    // Must come before the notice: its fallback text is `titulo`, which would otherwise still say
    // that the renewal is running.
    runInAction(() => {
      this.actualizando = false
    })
    if (this.falla) mostrarBannerAviso({ titulo: 'Error catálogo SAT', mensaje: this.falla, segundos: 10 })
    else avisarHecho(dicho || this.titulo, 'Catálogo SAT')
  }

  /**
   * The order of the tests sets the priority. An error shows only while there is no earlier state,
   * and a renewal, whether started here or reported by the cloud, goes before the counts.
   */
  get titulo(): string {
    const { estado, falla, ocupado } = this
    // What was known before holds on.
    if (falla && !estado) return 'Error al consultar'
    if (this.actualizando || estado?.enCurso) return 'Actualizando catálogo SAT…'
    if (!estado) return ocupado ? 'Consultando…' : 'Sin datos del catálogo'
    if (!estado.prodServ) return 'Catálogo vacío — actualizar ahora'
    return `${contar(estado.prodServ, ['clave', 'claves'])} de producto · ${contar(estado.unidad, ['unidad', 'unidades'])}`
  }

  /**
   * A renewal hides an error, and an error hides the dates. With neither state nor error the text
   * is empty.
   */
  get detalle(): string {
    if (this.actualizando) return 'Descargando e importando catálogo completo…'
    if (this.falla || !this.estado) return this.falla
    const { fecha, automatico, diaMes } = this.estado
    return [
      fecha ? `Última actualización: ${fechaConHora(fecha)}` : 'Nunca se ha actualizado',
      automatico
        ? `se actualiza solo ${diaMes ? `el día ${diaMes} de ` : ''}cada mes`
        : 'no se actualiza solo',
    ].join(' · ')
  }
}
