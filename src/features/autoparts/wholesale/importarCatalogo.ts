import type { Articulo } from '#business/article/Articulo'
import type { DatosFicha } from '#business/article/FichaRefaccion'
import { leerObjeto, leerTexto } from '#data/database/valores'
import { ImportacionProductos, type ListaDeProductos } from '#features/catalogue/import/puertas'
import { buscar } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'
import { idDeEquivalente, obtenerRefacciones } from '../IndiceRefacciones'
import { hallarPieza } from './hallarPieza'
import { type FilaCatalogo, HOJAS_CATALOGO, leerCatalogo, type PiezaDeLista } from './leerCatalogo'

/** Only what the list tells. */
const columnasDe = (pieza: PiezaDeLista): Partial<DatosFicha> =>
  Object.fromEntries(
    Object.entries({
      numero_parte: pieza.numeroParte,
      marca_pieza: pieza.marcaPieza,
      oem_principal: pieza.oemPrincipal,
      precio_mecanico: pieza.precioMecanico,
      precio_taller: pieza.precioTaller,
    }).filter(([, valor]) => valor),
  )

/** How a part's sheet was, what it is since, and which codes are new. */
interface FichaDeAntes {
  readonly antes: Readonly<Record<string, unknown>>
  readonly despues: Readonly<Record<string, unknown>>
  readonly codigos: readonly string[]
}

function partes(articulo: Articulo, { pieza }: FilaCatalogo) {
  const refacciones = obtenerRefacciones()
  const { equivalentes } = refacciones
  const ficha = refacciones.fichaDe(articulo) as Readonly<Record<string, unknown>> | undefined
  const despues = columnasDe(pieza)
  const cambio = refacciones.cambioFicha(articulo, despues)
  const nuevos = pieza.codigos
    .map(({ tipo, marca: marcaReferencia, codigo }) => {
      const suyo = { idProducto: articulo.idUuid, tipo, marcaReferencia, codigo }
      return { idUuid: idDeEquivalente(suyo), ...suyo }
    })
    .filter(
      ({ idUuid }, i, todos) =>
        !equivalentes.porUuid(idUuid) && todos.findIndex(otro => otro.idUuid === idUuid) === i,
    )
  const antes: FichaDeAntes = {
    antes: Object.fromEntries(Object.keys(despues).map(columna => [columna, ficha?.[columna] ?? null])),
    despues: { ...despues },
    codigos: nuevos.map(({ idUuid }) => idUuid),
  }
  return {
    partes: [cambio ?? [], ...nuevos.map(nuevo => equivalentes.cambio(nuevo) ?? [])].flat(),
    antes: cambio || nuevos.length ? antes : undefined,
  }
}

const VACIOS: Partial<DatosFicha> = { numero_parte: '', marca_pieza: '', oem_principal: '' }

function regresar(articulo: Articulo, guardado: unknown) {
  const { antes, despues, codigos } = leerObjeto(guardado) as unknown as FichaDeAntes
  const refacciones = obtenerRefacciones()
  const ficha = refacciones.fichaDe(articulo) as Readonly<Record<string, unknown>> | undefined
  const intactas = Object.entries(antes).filter(([columna]) => ficha?.[columna] === despues[columna])
  const columnas = Object.fromEntries(
    intactas.map(([columna, valor]) => [columna, valor ?? VACIOS[columna as keyof DatosFicha]]),
  )
  const sobran = codigos.flatMap(uuid => refacciones.equivalentes.porUuid(leerTexto(uuid)) ?? [])
  return [
    (ficha && refacciones.cambioFicha(articulo, columnas)) ?? [],
    sobran.length ? refacciones.equivalentes.baja(sobran) : [],
  ].flat()
}

const CATALOGO: ListaDeProductos<FilaCatalogo> = {
  titulo: 'Importar catálogo de refacciones',
  ayuda:
    'Hasta 50,000 piezas, con sus columnas en cualquier orden. Elige el archivo, o copia las filas y pégalas aquí. Primero ves una vista previa; nada se guarda hasta que importes.',
  plantilla: { nombreArchivo: 'plantilla_refacciones_tiendora', hojas: HOJAS_CATALOGO },
  sePega: true,
  diario: 'refacciones',
  leer: async tabla => {
    await Promise.all([buscar('ListaArticulos').carga, obtenerRefacciones().cargar()])
    return leerCatalogo(tabla)
  },
  hallar: ({ datos: { codigoBarras, sku }, pieza }) =>
    hallarPieza({
      ...pieza,
      nombre: pieza.enLista,
      codigos: [codigoBarras, sku].flatMap(codigo => codigo || []),
    }),
  nombre: ({ pieza: { marcaPieza, numeroParte, porEmpaque, enLista } }, nombre) =>
    `${[marcaPieza, numeroParte].filter(Boolean).join(' ')} — ${nombre}${enLista && compararNombres(enLista, nombre) !== 0 ? ` (en la lista: ${enLista})` : ''}${porEmpaque ? ' (su costo no cambia: se compra por empaque)' : ''}`,
  aparte: { partes, regresar },
}

export const nuevaImportacionCatalogo = () => new ImportacionProductos(CATALOGO)
