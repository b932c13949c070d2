import { makeObservable, observable, runInAction, when } from 'mobx'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { esCodigoLegal } from '#data/cloud/errores'
import { leerObjeto } from '#data/database/valores'
import { navegador } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { type DocumentoLegal, leerDocumentosLegales } from './DocumentoLegal'

declare module '#registry' {
  interface Servicios {
    ServicioLegal: ServicioLegal
  }
}

/** While nothing is accepted each exchange is refused, every few seconds: he needn't answer each time. */
const MS_SIN_PREGUNTAR = 60 * 60_000

/** New documents stop the exchange with the cloud until somebody who may accept them does. */
export class ServicioLegal {
  estadoLegal: 'alDia' | 'pendiente' | 'pendienteDueno' = 'alDia'
  private revision: Promise<void> | undefined
  private avisado = false
  /** He has asked for them himself. */
  private pedidos = false
  /** He went on without them, and is left in peace until then. */
  private calmaHasta = 0
  /** Which beginning a question belongs to: one that was put off may be about somebody else's documents by then. */
  private vuelta = 0
  private readonly api = new ClienteApi({ renovarEn401: false })

  constructor() {
    makeObservable<this, 'pedidos'>(this, { estadoLegal: observable, pedidos: observable })
  }

  private poner(estado: ServicioLegal['estadoLegal']) {
    runInAction(() => {
      this.estadoLegal = estado
    })
  }

  /** A request was refused for them. */
  recibirCodigoLegal(codigo: string) {
    if (!esCodigoLegal(codigo)) return
    // Through somebody else's session nobody accepts anything for him.
    if (codigo === 'legal_pendiente' && buscar('EstadoSesion').cuentaPropia) {
      this.poner('pendiente')
      if (performance.now() < this.calmaHasta) return
      return void this.revisarLegales().catch(() => {})
    }
    this.poner('pendienteDueno')
    if (this.avisado) return
    this.avisado = true
    mostrarAviso(
      'Políticas',
      'El dueño del negocio debe aceptar las políticas nuevas para volver a sincronizar.',
    )
  }

  /** Shows what waits for acceptance, if anything does. One question at a time. */
  revisarLegales(): Promise<void> {
    if (!buscar('EstadoSesion').cuentaPropia) return Promise.resolve()
    if (this.revision) return this.revision
    const revision = this.revisarAhora().finally(() => {
      if (this.revision === revision) this.revision = undefined
    })
    this.revision = revision
    return revision
  }

  /** Whoever wants to see them needn't go home first. */
  mostrarLegales = async (): Promise<void> => {
    this.pedir(true)
    // What went wrong he has read by then.
    await this.revisarLegales().catch(() => {})
    this.pedir(false)
  }

  private pedir(pedidos: boolean) {
    runInAction(() => {
      this.pedidos = pedidos
    })
  }

  /** All is accepted, or somebody signed out: the next account has documents of its own. */
  reiniciarLegales() {
    this.revision = undefined
    this.vuelta++
    this.poner('alDia')
    this.avisado = false
    this.calmaHasta = 0
  }

  /** Who has read them with care may have outlasted his session. */
  private async conSesion(): Promise<ClienteApi> {
    await buscar('ServicioSesion').renovarSesion()
    return this.api
  }

  private async revisarAhora() {
    const { vuelta } = this
    let pendientes: DocumentoLegal[]
    try {
      pendientes = leerDocumentosLegales(
        leerObjeto(await (await this.conSesion()).get('/v1/legal/pendientes')),
      )
    } catch {
      if (this.pedidos) mostrarAviso('Políticas', 'No se pudieron consultar. Revisa tu conexión.')
      return
    }
    if (vuelta !== this.vuelta) return
    this.poner(pendientes.length ? 'pendiente' : 'alDia')
    // Accepted on another device: whoever asks learns it.
    if (!pendientes.length) return this.pedidos ? this.seguirSincronizando() : undefined
    await momentoLibre(() => this.pedidos)
    if (vuelta !== this.vuelta || !buscar('EstadoSesion').cuentaPropia) return
    const { preguntarPoliticas } = await import('./DialogoPoliticasNuevas')
    const acepta = await preguntarPoliticas(pendientes)
    if (vuelta !== this.vuelta) return
    if (!acepta) return this.dejarParaDespues()
    try {
      await (await this.conSesion()).post('/v1/legal/aceptar', { documentos: pendientes.map(({ id }) => id) })
    } catch (error) {
      const texto = 'No se pudo guardar la aceptación. Intenta de nuevo.'
      mostrarAviso('Políticas', texto, { error })
      throw error
    }
    this.seguirSincronizando()
  }

  private seguirSincronizando() {
    this.reiniciarLegales()
    mostrarAviso('Políticas', 'Documentos aceptados. Ya puedes sincronizar con la nube.')
    void buscarOpcional('ServicioSincronizacion')?.sincronizar({ forzar: true })
  }

  private dejarParaDespues() {
    this.calmaHasta = performance.now() + MS_SIN_PREGUNTAR
    mostrarAviso(
      'Políticas',
      'Mientras no las aceptes, nada se sube a la nube. Las encuentras en Sincronización.',
    )
  }
}

const enInicio = () => navegador.shell !== undefined && navegador.tope === navegador.shell

/** Nothing opens over what somebody is typing: he is asked on the home page, or when he wants to. */
async function momentoLibre(pedidos: () => boolean): Promise<void> {
  await when(() => navegador.shell !== undefined)
  const esAhora = () => enInicio() || pedidos()
  if (esAhora()) return
  await new Promise<void>(seguir => {
    void when(esAhora).then(seguir)
    mostrarAviso('Políticas', 'Hay documentos nuevos por aceptar para seguir sincronizando con la nube.', {
      accion: { etiqueta: 'Revisar', alPresionar: () => seguir() },
    })
  })
}
