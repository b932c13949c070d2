/** What other features may ask of the catalogue. */

import { vistaPerezosa } from '#ui/vistaPerezosa'
import { cambiosDePrecio } from './cambiosDePrecio'
import { abrirDetalleArticulo } from './detail/abrirDetalleArticulo'
import { avisarRepetidoEscaneado } from './duplicates/avisarRepetidos'
import { abrirFormularioArticulo } from './editor/abrirFormularioArticulo'
import { precargaDeTexto } from './editor/precargaDeTexto'
import { empezarOtro } from './lines/empezarOtro'
import { Renglones } from './lines/Renglones'
import { lineasAcordadas, renglonesDeVenta } from './lines/renglonesDeVenta'
import { useCampoEsperado } from './lines/useCampoEsperado'
import { useNombrePrimero } from './lines/useNombrePrimero'
import { avisarDesconocido } from './picker/avisarDesconocido'
import { CampoPieza } from './picker/CampoPieza'
import { elegirArticulo } from './picker/elegirArticulo'
import { elegirVariante } from './picker/elegirVariante'
import { escanearArticulo } from './picker/escanearArticulo'
import { PrecioAcordado } from './picker/PrecioAcordado'
import { repartirEnTallas } from './picker/repartirEnTallas'
import { volverAPublicarFichas } from './publicarFichas'
import { seccionesCompatibles } from './relations/compatibles'
import { buscarEscrito, notaDeResultados } from './search/buscarEscrito'
import {
  cargarCodigos,
  conNumeroDeParte,
  leerCodigoDeProveedor,
  separarCantidad,
} from './search/codigoEntero'
import { seRefiereA } from './search/coincidencias'
import { leerCodigo, tocayoDe } from './search/leerCodigo'
import { accionesDeLinea, articuloVendido } from './share/accionesDeLinea'

/**
 * These names come from the static imports above, so their modules load together with this one.
 * The three declared below load theirs through `import()` when they are needed. Importing one of
 * those modules statically here as well would undo that and load it at once. Their types are
 * written as `typeof import(...)`, which exists for the type checker alone and loads nothing, yet
 * keeps props and parameters in step with the real declarations. `elegirVariosArticulos` can be
 * wrapped in an async function because it answers with a promise anyway: its callers merely wait
 * for the module too. Each name is exported unchanged, so renaming one here breaks whoever imports
 * it.
 */
export {
  abrirDetalleArticulo,
  abrirFormularioArticulo,
  accionesDeLinea,
  articuloVendido,
  avisarDesconocido,
  avisarRepetidoEscaneado,
  buscarEscrito,
  CampoPieza,
  cambiosDePrecio,
  cargarCodigos,
  conNumeroDeParte,
  elegirArticulo,
  elegirVariante,
  empezarOtro,
  escanearArticulo,
  leerCodigo,
  leerCodigoDeProveedor,
  lineasAcordadas,
  notaDeResultados,
  PrecioAcordado,
  precargaDeTexto,
  Renglones,
  renglonesDeVenta,
  repartirEnTallas,
  seccionesCompatibles,
  separarCantidad,
  seRefiereA,
  tocayoDe,
  useCampoEsperado,
  useNombrePrimero,
  volverAPublicarFichas,
}

/** The lines of a document, and how they are entered … */
export const CapturaRenglones = vistaPerezosa(
  async () => (await import('./lines/CapturaRenglones')).CapturaRenglones,
) as typeof import('./lines/CapturaRenglones').CapturaRenglones
/** … and the whole page of one that is filled in and saved. */
export const PaginaRenglones = vistaPerezosa(
  async () => (await import('./lines/PaginaRenglones')).PaginaRenglones,
) as typeof import('./lines/PaginaRenglones').PaginaRenglones

/** Several products, marked in a list. */
export const elegirVariosArticulos: typeof import('./picker/elegirVariosArticulos').elegirVariosArticulos =
  async opciones => (await import('./picker/elegirVariosArticulos')).elegirVariosArticulos(opciones)
