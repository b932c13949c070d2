import { reaction } from 'mobx'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { leerJson, leerLista, leerObjeto } from '#data/database/valores'
import { creditoEditable } from '#features/sales/changes/puertas'
import { esAdministrador } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { claveBorrador } from './borradores'
import { type InstantaneaVenta, instantaneaAJson, leerInstantanea } from './InstantaneaVenta'
import type { PestanaVenta } from './PestanaVenta'

interface DocumentosAbiertos {
  readonly pestanas: readonly PestanaVenta[]
  readonly indice: number
}

interface VentaAbierta {
  readonly venta: InstantaneaVenta
  /** The credit sale that it changes. */
  readonly nota?: DetalleVenta
}

interface BorradorLeido {
  readonly ventas: readonly VentaAbierta[]
  readonly indice: number
}

/** The open documents of a user in a business, kept so that a restart loses nothing. */
export class BorradorVenta {
  private readonly soltar: () => void
  private porEscribir: { clave: string; texto: string } | undefined
  private escritura: Promise<void> | undefined
  /** Off while what is on screen isn't this user's yet. */
  private pausado = true

  constructor(private readonly abiertos: DocumentosAbiertos) {
    this.soltar = reaction(
      () => this.texto,
      () => this.guardar(),
    )
  }

  get clave(): string {
    const usuario = buscarOpcional('EstadoSesion')?.identidadGuardada
    return claveBorrador(usuario?.id ?? 0)
  }

  /** The document on screen, with the others beside it; empty when nothing would be lost. */
  private get texto(): string {
    const { pestanas, indice } = this.abiertos
    const actual = pestanas[indice]
    if (!actual || !pestanas.some(pestana => pestana.tieneContenido)) return ''
    const otras = pestanas.filter(pestana => pestana !== actual)
    return JSON.stringify({
      ...instantaneaAJson(actual.instantanea),
      otras: otras.map(pestana => instantaneaAJson(pestana.instantanea)),
      indice,
    })
  }

  guardar() {
    if (this.pausado) return
    this.porEscribir = { clave: this.clave, texto: this.texto }
    this.escritura ??= this.escribir().finally(() => {
      this.escritura = undefined
    })
  }

  /** What came in during a write goes out as one. */
  private async escribir() {
    const { preferencias } = plataforma()
    while (this.porEscribir) {
      const { clave, texto } = this.porEscribir
      this.porEscribir = undefined
      await (texto ? preferencias.guardar(clave, texto) : preferencias.quitar(clave)).catch(error =>
        buscarOpcional('ConsolaSistema')?.logError({
          fuente: 'Ventas',
          mensaje: `No se guardó el borrador: ${error}`,
          traza: error,
        }),
      )
    }
  }

  /** Ends when everything is on disk. */
  async vaciar() {
    await this.escritura
  }

  /** The stored documents, without those that were charged just before the program ended. */
  async leer(): Promise<BorradorLeido> {
    this.pausado = true
    await this.vaciar()
    await this.heredar()
    const texto = plataforma().preferencias.leer(this.clave)
    const json = leerObjeto(leerJson(texto))
    const indice = Number(json.indice) || 0
    const otras = leerLista(json.otras)
    const leidas = texto ? otras.toSpliced(indice, 0, json).flatMap(uno => leerInstantanea(uno) ?? []) : []
    const guardadas = await yaGuardadas(leidas.map(venta => venta.uuid))
    const ventas: VentaAbierta[] = []
    for (const venta of leidas) {
      const nota = venta.notaCredito && (await notaPorCambiar(venta))
      if (nota || !(venta.notaCredito || guardadas.has(venta.uuid))) ventas.push({ venta, nota })
    }
    return { ventas, indice }
  }

  /** What the owner had begun before he had an account is his. */
  private async heredar() {
    const { preferencias } = plataforma()
    const [suya, deNadie] = [this.clave, claveBorrador(0)]
    const texto = preferencias.leer(deNadie)
    if (suya === deNadie || !texto || preferencias.leer(suya) || !esAdministrador()) return
    await preferencias.guardar(suya, texto)
    await preferencias.quitar(deNadie)
  }

  /** From now on what is on screen is what is kept. */
  seguir() {
    this.pausado = false
  }

  alCerrar() {
    this.soltar()
  }
}

/** Nothing where it was paid, invoiced or given other lines since: what was begun here would undo that. */
async function notaPorCambiar({ uuid, edicion }: InstantaneaVenta): Promise<DetalleVenta | undefined> {
  const nota = await buscarOpcional('ServicioVentas')
    ?.cargarVentaLocal(uuid)
    .catch(() => undefined)
  return nota && creditoEditable(nota) && (nota.edicion ?? '') === edicion ? nota : undefined
}

async function yaGuardadas(uuids: readonly string[]): Promise<Set<string>> {
  const base = baseLocalAbierta()
  if (!base || uuids.length === 0) return new Set()
  const filas = await base.consultar<{ localId: string }>(
    `SELECT localId FROM venta_local WHERE tipoDocumento = 'VENTA' AND localId IN (${uuids.map(() => '?').join()})`,
    uuids,
  )
  return new Set(filas.map(fila => fila.localId))
}
