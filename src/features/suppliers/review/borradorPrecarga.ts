import { leerFechaFlexible, leerObjeto, leerTexto } from '#data/database/valores'
import { Adjuntos, adjuntosDeTipo, borrarAdjunto } from '#data/media/Adjuntos'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { FORMULARIOS } from '#ui/forms/borradores'
import {
  type DocumentoCompra,
  documentoCompraAJson,
  leerCandidato,
  leerDocumentoCompra,
} from './DocumentoCompra'
import { type LineaPrecarga, lineaPrecarga } from './LineaPrecarga'
import { facturasCapturadas } from './ListaFacturasCapturadas'

/** A review that isn't finished. There is one for each user. */
export interface BorradorPrecarga {
  readonly documento: DocumentoCompra
  readonly lineas: readonly LineaPrecarga[]
  readonly idProveedor: string
  readonly referencia: string
  readonly fecha?: Date
  readonly aCredito: boolean
  readonly registrarConIva: boolean
  readonly guardadoEn: Date
}

const PREFIJO = 'app.ingresos.precarga_borrador.'
const clave = () => PREFIJO + claveUsuarioEmpresa()

export async function guardarBorradorPrecarga(borrador: BorradorPrecarga): Promise<void> {
  try {
    const { documento, ...resto } = borrador
    const texto = JSON.stringify({ resultado: documentoCompraAJson(documento), ...resto })
    await plataforma().preferencias.guardar(clave(), texto)
  } catch (error) {
    buscarOpcional('ConsolaSistema')?.logError({
      fuente: 'Precarga',
      mensaje: `precarga: no se pudo guardar el borrador: ${error}`,
      traza: error,
    })
  }
}

const PENDIENTE = 'precarga_revision'

/** Whoever was called away from it finds it among the things to finish. */
export function dejarPrecargaPendiente(): void {
  buscarOpcional('ServicioPendientes')?.registrarTareaPendiente({
    tipo: PENDIENTE,
    titulo: 'Ingreso mercancía',
    subtitulo: 'Precarga pendiente',
    ruta: '/ingreso-mercancia',
    claveRecurso: 'precarga',
    args: { borrador: clave() },
  })
}

export function quitarPrecargaPendiente(): void {
  const pendientes = buscarOpcional('ServicioPendientes')
  const suya = pendientes?.lista.find(({ tipo }) => tipo === PENDIENTE)
  if (suya) pendientes?.olvidar(suya.id)
}

/** All that is typed on this device and not saved yet, by whomever. */
const sinGuardar = (...prefijos: string[]) => {
  const { preferencias } = plataforma()
  return prefijos
    .flatMap(prefijo => preferencias.claves(prefijo))
    .map(una => leerTexto(preferencias.leer(una)))
    .join()
}

const enUnIngreso = (idDocumentos: string) => sinGuardar(FORMULARIOS).includes(idDocumentos)

/** A review that no receipt has taken yet: another one would take its place. */
export async function precargaAMedias(): Promise<BorradorPrecarga | undefined> {
  const borrador = leerBorradorPrecarga()
  const id = borrador?.documento.idDocumentos
  if (!borrador || (id && enUnIngreso(id))) return undefined
  // Its goods may have come in meanwhile, here or at another till.
  const capturadas = facturasCapturadas()
  await capturadas.carga
  if (!capturadas.misma(borrador.documento)) return borrador
  await borrarBorradorPrecarga()
  mostrarAviso('Precarga', 'La factura que dejaste a medias ya se capturó.')
  return undefined
}

/**
 * Papers that neither a receipt nor a review speaks of any more: it was thrown away among the things to finish, or another invoice took
 * its place. Those of this run of the program may be being read right now.
 */
export async function borrarPapelesSueltos(antesDe = new Date(performance.timeOrigin)): Promise<void> {
  const papeles = await adjuntosDeTipo('precarga')
  const escrito = papeles.length ? sinGuardar(PREFIJO, FORMULARIOS) : ''
  for (const papel of papeles)
    if (papel.creadoEn && papel.creadoEn < antesDe && !escrito.includes(papel.idRegistro))
      await borrarAdjunto(papel)
}

/** With its papers, unless a receipt that is still being written has them. */
export async function borrarBorradorPrecarga(): Promise<void> {
  const id = leerBorradorPrecarga()?.documento.idDocumentos
  quitarPrecargaPendiente()
  await plataforma().preferencias.quitar(clave())
  if (id && !enUnIngreso(id)) await new Adjuntos({ de: 'precarga', id }).vaciar()
}

export function leerBorradorPrecarga(): BorradorPrecarga | undefined {
  try {
    const json = leerObjeto(JSON.parse(leerTexto(plataforma().preferencias.leer(clave()))))
    const documento = leerDocumentoCompra(leerObjeto(json.resultado))
    const guardadas = leerDocumentoCompra({ lineas: json.lineas }).lineas
    const lineas = (json.lineas as unknown[]).map(leerObjeto).map(
      (linea, i): LineaPrecarga => ({
        ...lineaPrecarga(guardadas[i]!, Number(linea.uid) || i + 1),
        articulo: linea.articulo ? leerCandidato(leerObjeto(linea.articulo)) : undefined,
        confirmada: linea.confirmada === true,
      }),
    )
    return {
      documento,
      lineas,
      idProveedor: leerTexto(json.idProveedor),
      referencia: leerTexto(json.referencia),
      fecha: leerFechaFlexible(json.fecha),
      aCredito: json.aCredito === true,
      registrarConIva: json.registrarConIva !== false,
      guardadoEn: leerFechaFlexible(json.guardadoEn) ?? new Date(),
    }
  } catch {
    return undefined
  }
}
