import { estaCancelada, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { unidaEn } from '#business/document/notasUnidas'
import { leerJson, leerObjeto, leerRealFlexible, redondear6 } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { buscar, obtener } from '#registry'
import { type Hoja, type MaterialHoja, obtenerMaterialesHoja } from './ListaHojas'

declare module '#registry' {
  interface Servicios {
    ListaDocumentosHoja: RegistrosConfiguracion<VinculoHoja>
  }
}

const COLUMNAS = {
  hoja: columna.referencia('id_servicio'),
  documento: columna.referencia('id_venta'),
  /** For devices that the document itself hasn't reached yet. */
  folio: columna.texto(),
  tipo: columna.opcion(['VENTA', 'COTIZACION'], 'tipo_documento'),
  /** How much of each material of the sheet stands in it, where it was made of them. */
  materiales: columna.texto(),
}

/** A sale or quote that somebody linked to a sheet. Each is a record of its own: two people may link one each. */
export type VinculoHoja = RegistroDe<typeof COLUMNAS>

export const obtenerDocumentosHoja = (): RegistrosConfiguracion<VinculoHoja> =>
  obtener(
    'ListaDocumentosHoja',
    () =>
      new RegistrosConfiguracion<VinculoHoja>({
        entrada: 'crm.documento_hoja',
        tipo: 'documento_hoja',
        titulo: 'Documento de una hoja',
        nombre: ({ folio }) => folio,
        ...describir(COLUMNAS),
        sinNumero: true,
        claves: { hoja: ({ hoja }) => [hoja] },
      }),
  )

/** What is linked to a sheet, by somebody here or by the rows of its materials. */
export function vinculosDe(hoja: string): readonly VinculoHoja[] {
  const lista = obtenerDocumentosHoja()
  const propios = lista.por('hoja', hoja)
  const ajenos = new Map<string, Record<string, number>>()
  for (const { documento, idUuid, cantidad } of obtenerMaterialesHoja().por('hoja', hoja))
    if (documento && !propios.some(propio => propio.documento === documento))
      ajenos.set(documento, { ...ajenos.get(documento), [idUuid]: cantidad })
  return ajenos.size
    ? [
        ...propios,
        ...[...ajenos].map(([documento, suyos]) =>
          lista.nuevo({ hoja, documento, materiales: JSON.stringify(suyos) }),
        ),
      ]
    : propios
}

export interface DocumentoHoja {
  readonly idUuid: string
  readonly folio: string
  readonly esVenta: boolean
  /** As it stands now, where this device has it. */
  readonly venta?: ResumenVenta
  /** The sale with which the sheet ended: nobody linked it, nobody takes it away. */
  readonly propio: boolean
  /** What was linked (UUID): more than one where they were joined since. */
  readonly vinculados: readonly string[]
}

/** Joined with others it goes on as theirs. */
function dondeSigue(id: string): string {
  const venta = buscar('ListaVentas').porUuid(id)
  const unida = venta && unidaEn(venta)
  return unida ? dondeSigue(unida) : id
}

/** The sale that it ended with, and what was linked to it; the same document but once. */
export function documentosDe({ idUuid, venta: propia }: Pick<Hoja, 'idUuid' | 'venta'>): DocumentoHoja[] {
  const vinculos = vinculosDe(idUuid)
  const deCada = new Map<string, string[]>()
  for (const documento of new Set([propia, ...vinculos.map(uno => uno.documento)].filter(Boolean))) {
    const id = dondeSigue(documento)
    deCada.set(id, [...(deCada.get(id) ?? []), documento])
  }
  return [...deCada].map(([id, vinculados]) => {
    const vinculo = vinculos.find(({ documento }) => vinculados.includes(documento))
    const venta = buscar('ListaVentas').porUuid(id)
    return {
      idUuid: id,
      folio: venta?.folio ?? vinculo?.folio ?? '',
      // A quote that was sold is a sale by now.
      esVenta: venta ? esVenta(venta) : vinculo?.tipo !== 'COTIZACION',
      venta,
      propio: vinculados.includes(propia) || !obtenerDocumentosHoja().porUuid(vinculo?.idUuid ?? ''),
      vinculados,
    }
  })
}

/** Ends when they are all at hand, however old: what is missing would be quoted or charged once more. */
export async function traerDocumentos(hoja: Pick<Hoja, 'idUuid' | 'venta'>): Promise<void> {
  await Promise.all([obtenerDocumentosHoja().carga, obtenerMaterialesHoja().carga])
  await buscar('ListaVentas').traer(documentosDe(hoja).map(({ idUuid }) => idUuid))
}

export const nombrarDocumento = ({ esVenta, folio }: DocumentoHoja): string =>
  `${esVenta ? 'Venta' : 'Cotización'} ${folio}`.trim()

export const sigueEnPie = ({ venta }: DocumentoHoja): boolean => !venta || !estaCancelada(venta)

/** How much of a material (UUID) stands in all of these texts together. */
const cuantoHay = (textos: readonly string[], material: string): number =>
  redondear6(
    textos.reduce((suma, texto) => suma + (leerRealFlexible(leerObjeto(leerJson(texto))[material]) ?? 0), 0),
  )

/** What of a sheet's materials stands in none of these documents, which were made of them. */
export const fueraDe = (
  vinculos: readonly VinculoHoja[],
  materiales: readonly MaterialHoja[],
): MaterialHoja[] => {
  const textos = vinculos.map(vinculo => vinculo.materiales)
  return materiales.flatMap(material => {
    const cantidad = redondear6(material.cantidad - cuantoHay(textos, material.idUuid))
    return cantidad > 0 ? { ...material, cantidad } : []
  })
}

/** Which of its sheet's documents have a material (UUID), and how much of it. */
export function dondeEsta(
  { idUuid, venta, cobrados }: Pick<Hoja, 'idUuid' | 'venta' | 'cobrados'>,
  documentos: readonly DocumentoHoja[],
  material: string,
): { documento: DocumentoHoja; cantidad: number }[] {
  const vinculos = vinculosDe(idUuid)
  const enCada = documentos.filter(sigueEnPie).map(documento => {
    const suyos = vinculos.filter(vinculo => documento.vinculados.includes(vinculo.documento))
    return {
      documento,
      cantidad: cuantoHay(
        suyos.map(({ materiales }) => materiales),
        material,
      ),
    }
  })
  // The sale that the sheet ended with has what was in no other by then.
  const vendido = enCada.reduce((suma, uno) => suma + (uno.documento.esVenta ? uno.cantidad : 0), 0)
  const resto = Math.max(0, cuantoHay([cobrados], material) - vendido)
  return enCada
    .map(uno =>
      uno.documento.vinculados.includes(venta) ? { ...uno, cantidad: redondear6(uno.cantidad + resto) } : uno,
    )
    .filter(({ cantidad }) => cantidad > 0)
}

/** Documents that are joined belong to their sheets as the one that they become, on every device. */
export async function vincularUnida(
  documentos: readonly ResumenVenta[],
  unida: ResumenVenta,
): Promise<ParteOperacion> {
  const vinculos = obtenerDocumentosHoja()
  await vinculos.carga
  const suyos = vinculos.todos.filter(({ documento }) => documentos.some(uno => uno.idUuid === documento))
  const { idUuid: documento, folio } = unida
  return unirPartes(
    suyos.flatMap(vinculo => vinculos.cambio({ ...vinculo, documento, folio }, vinculo) ?? []),
  )
}

export async function desvincularDocumento(
  hoja: string,
  { vinculados }: Pick<DocumentoHoja, 'vinculados'>,
): Promise<void> {
  const vinculos = obtenerDocumentosHoja()
  await vinculos.borrar(vinculos.por('hoja', hoja).filter(({ documento }) => vinculados.includes(documento)))
}
