/** What others may ask of suppliers’ invoices and tickets: read, looked over, and remembered. */
import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { clavesPropuestas, type PistaSat } from '#business/supplier/datosSat'
import type { ResultadoRevisionPrecarga, VinculoPrecarga } from '#business/supplier/recepcion'
import { nuevoUuid } from '#data/database/ids'
import { Adjuntos } from '#data/media/Adjuntos'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisoAdvertencia, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { BorradorPrecarga } from './borradorPrecarga'
import type { DocumentoCompra } from './DocumentoCompra'
import type { OrigenArchivoPrecarga } from './elegirArchivosPrecarga'
import type { PropsRevision } from './RevisionPrecarga'

const Revision = vistaPerezosa(async () => (await import('./RevisionPrecarga')).RevisionPrecarga)

async function revisar(
  revision: Omit<PropsRevision, 'cerrar'>,
): Promise<ResultadoRevisionPrecarga | undefined> {
  const { borrarBorradorPrecarga, dejarPrecargaPendiente, quitarPrecargaPendiente } = await import(
    './borradorPrecarga'
  )
  const deQuien = claveUsuarioEmpresa()
  let descartada = false
  const descartar = async (cerrar: () => void) => {
    const mensaje = 'Se borra lo que llevas revisado. El formulario de ingreso no cambia.'
    if (!(await confirmar('Descartar precarga', mensaje, { confirmar: 'Descartar', destructiva: true })))
      return
    descartada = true
    buscar('ControladorRevisionPrecarga').descartar()
    cerrar()
    await borrarBorradorPrecarga()
  }
  const resultado = await mostrarModalPantallaCompleta<ResultadoRevisionPrecarga>(
    'Revisar precarga',
    cerrar => createElement(Revision, { ...revision, cerrar }),
    {
      icono: 'fact_check_outlined',
      salida: 'Volver (se conserva el borrador)',
      acciones: cerrar => [
        { icono: 'delete_outline', etiqueta: 'Descartar precarga', alPresionar: () => descartar(cerrar) },
      ],
    },
  )
  if (resultado) quitarPrecargaPendiente()
  // Where he was signed out meanwhile, the drafts and the things to finish are already somebody else's.
  else if (!descartada && deQuien === claveUsuarioEmpresa()) {
    const { facturasCapturadas } = await import('./ListaFacturasCapturadas')
    // Its goods are in the stock: nobody wants to be asked for it again.
    if (!revision.borrador && facturasCapturadas().misma(revision.documento)) await borrarBorradorPrecarga()
    else dejarPrecargaPendiente()
  }
  return resultado
}

/** The photos or papers wait for the receipt, also where the review is left half-way. */
async function guardarPapeles(archivos: readonly ArchivoElegido[]): Promise<string> {
  const id = nuevoUuid()
  const documentos = new Adjuntos({ de: 'precarga', id })
  for (const archivo of archivos) await documentos.agregar(archivo)
  return id
}

/** By its fiscal folio an invoice is known: a receipt has one, or the other could be entered again. */
const esOtraFactura = ({ uuid }: DocumentoCompra, antes: VinculoPrecarga | null): boolean =>
  Boolean(uuid && antes?.uuidCfdi && antes.uuidCfdi !== uuid)

const avisarOtraFactura = (antes: VinculoPrecarga | null) =>
  avisoAdvertencia(
    `Este ingreso ya es el de la factura ${antes?.folioProveedor ?? ''}. Guárdalo, y lee la otra en un ingreso nuevo.`,
    { titulo: 'Una factura por ingreso' },
  )

/**
 * Reads a supplier's ticket or invoice and has the user look it over: what a goods receipt then begins with. `antes` is what
 * that receipt was made of until now.
 */
export async function precargarIngreso(
  origen: OrigenArchivoPrecarga,
  antes: VinculoPrecarga | null,
): Promise<ResultadoRevisionPrecarga | undefined> {
  // There is one review at a time: another one that was left half-way ends with the next, which nobody would hear of.
  const aMedias = await (await import('./borradorPrecarga')).precargaAMedias()
  if (aMedias) {
    const { preguntarPrecarga } = await import('./preguntarPrecarga')
    const respuesta = await preguntarPrecarga(aMedias, { leerOtro: true })
    if (!respuesta) return undefined
    if (respuesta === 'continuar') {
      if (!esOtraFactura(aMedias.documento, antes))
        return revisar({ documento: aMedias.documento, borrador: aMedias })
      await avisarOtraFactura(antes)
      return undefined
    }
  }
  const { leerDocumentoDeCompra } = await import('./leerDocumentoDeCompra')
  const leido = await leerDocumentoDeCompra(origen)
  if (!leido) return undefined
  if (esOtraFactura(leido.documento, antes)) {
    await avisarOtraFactura(antes)
    return undefined
  }
  const idDocumentos = await guardarPapeles(leido.archivos)
  return revisar({
    documento: { ...leido.documento, idDocumentos, archivos: leido.archivos.length },
    idProveedor: leido.proveedor?.idUuid,
  })
}

/** A review that was left half-way, if the user wants to go on with it. `antes` is what the receipt was made of until now. */
export async function retomarPrecarga(
  antes: VinculoPrecarga | null = null,
): Promise<ResultadoRevisionPrecarga | undefined> {
  const { borrarBorradorPrecarga, precargaAMedias } = await import('./borradorPrecarga')
  const borrador = await precargaAMedias()
  if (!borrador || esOtraFactura(borrador.documento, antes)) return undefined
  const { preguntarPrecarga } = await import('./preguntarPrecarga')
  const respuesta = await preguntarPrecarga(borrador)
  if (respuesta === 'descartar') await borrarBorradorPrecarga()
  return respuesta === 'continuar' ? revisar({ documento: borrador.documento, borrador }) : undefined
}

/**
 * What was applied already, with all that was chosen in it: a box had other pieces than it seemed. `comoEsta` is what the receipt says
 * by now.
 */
export async function revisarDeNuevo(
  { idsDocumentos = [] }: VinculoPrecarga,
  comoEsta: Pick<BorradorPrecarga, 'idProveedor' | 'referencia' | 'fecha' | 'aCredito'>,
): Promise<ResultadoRevisionPrecarga | undefined> {
  const borrador = (await import('./borradorPrecarga')).leerBorradorPrecarga()
  if (borrador && idsDocumentos.includes(borrador.documento.idDocumentos ?? ''))
    return revisar({ documento: borrador.documento, borrador: { ...borrador, ...comoEsta } })
  await avisoAdvertencia('Ya no está lo que revisaste. Vuelve a leer el documento.', { titulo: 'Precarga' })
}

/** These papers wait for no receipt any more, nor does the review that they came in by. Another one that was left half-way does. */
export async function descartarPrecarga(idsDocumentos: readonly string[] = []): Promise<void> {
  const { borrarBorradorPrecarga, leerBorradorPrecarga } = await import('./borradorPrecarga')
  const deQuien = leerBorradorPrecarga()?.documento.idDocumentos
  if (!deQuien || idsDocumentos.includes(deQuien)) await borrarBorradorPrecarga()
  for (const id of idsDocumentos) await new Adjuntos({ de: 'precarga', id }).vaciar()
}

export async function borrarPapelesSueltos(): Promise<void> {
  await (await import('./borradorPrecarga')).borrarPapelesSueltos()
}

/** A purchase invoice as the tax authority has it, with our products behind its lines; a `CfdiNoSirve` tells why not. */
export async function leerFacturaDeCompra(xml: Uint8Array): Promise<DocumentoCompra> {
  const [{ reconocer }, { CfdiNoSirve, leerCfdiCompra }, { decodificarXml }] = await Promise.all([
    import('./leerDocumentoDeCompra'),
    import('./leerCfdiCompra'),
    import('#ui/files/leerXml'),
  ])
  const texto = decodificarXml(xml)
  // None of the tax authority's has any.
  if (/<!(DOCTYPE|ENTITY)/i.test(texto))
    throw new CfdiNoSirve('XML rechazado por política de seguridad (DTD/ENTITY prohibido).')
  return (await reconocer(leerCfdiCompra(texto))).documento
}

/** The receipt that this invoice, or one with the same number of the same supplier, came in with already. */
export async function facturaIngresada(
  { uuidCfdi: uuid, folioProveedor }: Pick<VinculoPrecarga, 'uuidCfdi' | 'folioProveedor'>,
  idProveedor: string,
): Promise<{ readonly idUuid: string; readonly fecha?: Date } | undefined> {
  const { facturasCapturadas } = await import('./ListaFacturasCapturadas')
  const capturadas = facturasCapturadas()
  await capturadas.carga
  return capturadas.misma({ uuid }) ?? capturadas.conFolio({ folio: folioProveedor }, idProveedor)
}

interface IngresoHecho {
  /** UUID of the receipt. */
  idIngreso: string
  idProveedor?: string
  vinculo?: VinculoPrecarga
}

/** A receipt is saved: its papers go with it, and the supplier's names for our products are learnt. */
export async function alGuardarIngreso({ idIngreso, idProveedor, vinculo }: IngresoHecho): Promise<void> {
  if (!vinculo) return
  const { idsDocumentos = [], alias, rfcEmisor } = vinculo
  for (const id of idsDocumentos)
    await new Adjuntos({ de: 'precarga', id }).pasarA({ de: 'compra', id: idIngreso })
  await descartarPrecarga(idsDocumentos)
  const proveedores = buscar('ListaProveedores')
  await proveedores.carga
  let proveedor = proveedores.porUuid(idProveedor ?? '')
  // By it his next invoice is known to be his.
  if (proveedor && !proveedor.rfc && rfcEmisor && !proveedores.todos.some(({ rfc }) => rfc === rfcEmisor))
    proveedor = await proveedores.guardar({ ...proveedor, rfc: rfcEmisor }, proveedor)
  if (!alias.length) return
  const { aliasProveedores } = await import('./ListaAliasProveedores')
  await aliasProveedores().aprender(proveedor?.rfc || idProveedor || '', alias)
  const { ensenarAlias } = await import('./analizarDocumentoCompra')
  void ensenarAlias(proveedor?.idProveedor, alias)
}

/** Completes what an invoice must say of a product, with the keys that its supplier's invoice had. */
export async function editarDatosSat(articulo: Articulo, pista: PistaSat): Promise<void> {
  const { abrirDialogoDatosSat } = await import('./abrirDialogoDatosSat')
  const claves = await abrirDialogoDatosSat({
    nombreArticulo: articulo.nombre,
    iniciales: clavesPropuestas(articulo, pista),
    delXml: [pista.claveProdServ, pista.claveUnidad].filter(clave => clave !== undefined),
  })
  if (!claves) return
  try {
    await obtenerServicioArticulos().actualizarArticuloSinConexion(articulo, claves)
    mostrarAviso('Datos SAT', `${articulo.nombre}: ${claves.claveProdServ} · ${claves.claveUnidad}`)
  } catch (error) {
    await avisoError('No se pudieron guardar los datos SAT', { titulo: 'Datos SAT', error })
  }
}
