import { when } from 'mobx'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { esCodigoLegal } from '#data/cloud/errores'
import { leerObjeto } from '#data/database/valores'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { type DocumentoLegal, leerDocumentosLegales } from './DocumentoLegal'

declare module '#registry' {
  interface Servicios {
    ServicioLegal: ServicioLegal
  }
}

/** New documents stop the exchange with the cloud until somebody who may accept them does. */
export class ServicioLegal {
  estadoLegal: 'alDia' | 'pendiente' | 'pendienteDueno' = 'alDia'
  private revision: Promise<void> | undefined
  private avisado = false
  private readonly api = new ClienteApi({ renovarEn401: false })

  /** A request was refused for them. */
  recibirCodigoLegal(codigo: string) {
    if (!esCodigoLegal(codigo)) return
    if (codigo === 'legal_pendiente') {
      this.estadoLegal = 'pendiente'
      return void this.revisarLegales().catch(() => {})
    }
    this.estadoLegal = 'pendienteDueno'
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
    this.revision ??= this.revisarAhora().finally(() => {
      this.revision = undefined
    })
    return this.revision
  }

  reiniciarLegales() {
    this.estadoLegal = 'alDia'
    this.avisado = false
  }

  private async revisarAhora() {
    let pendientes: DocumentoLegal[]
    try {
      pendientes = leerDocumentosLegales(leerObjeto(await this.api.get('/v1/legal/pendientes')))
    } catch {
      return
    }
    this.estadoLegal = pendientes.length ? 'pendiente' : 'alDia'
    if (!pendientes.length) return
    await momentoLibre()
    if (!buscar('EstadoSesion').cuentaPropia) return
    const { preguntarPoliticas } = await import('./DialogoPoliticasNuevas')
    if (!(await preguntarPoliticas(pendientes))) return
    try {
      await this.api.post('/v1/legal/aceptar', { documentos: pendientes.map(({ id }) => id) })
    } catch (error) {
      const texto = 'No se pudo guardar la aceptación. Intenta de nuevo.'
      mostrarAviso('Políticas', texto, { error })
      throw error
    }
    this.reiniciarLegales()
    mostrarAviso('Políticas', 'Documentos aceptados. Ya puedes sincronizar con la nube.')
  }
}

const enInicio = () => navegador.shell !== undefined && navegador.tope === navegador.shell

/** Nothing opens over what somebody is typing: he is asked on the home page, or when he wants to. */
async function momentoLibre(): Promise<void> {
  await when(() => navegador.shell !== undefined)
  if (enInicio()) return
  await new Promise<void>(seguir => {
    void when(enInicio).then(seguir)
    mostrarAviso('Políticas', 'Hay documentos nuevos por aceptar para seguir sincronizando con la nube.', {
      accion: { etiqueta: 'Revisar', alPresionar: () => seguir() },
    })
  })
}
