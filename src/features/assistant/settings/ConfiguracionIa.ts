/*
 * Gives the AI settings their shape and reads them from the cloud's answer, which is taken as
 * unknown. leerConfiguracionIa puts the engines in order and passes each through leerProveedor,
 * which reads its suggested models with leerModelo. Fields that are missing or of another type get
 * a default on the way, so the rest of the code can use the result without checking again.
 * SEGUNDOS sets the limits of the waiting time, both here and for the choices on the page.
 */
import { leerObjeto, leerObjetos, leerSinBlancos } from '#data/database/valores'

const NOMBRES: Readonly<Record<string, string>> = { gemini: 'Google Gemini', groq: 'Groq', openai: 'OpenAI' }
/**
 * An id without an entry is shown as it is, so an engine new to this list still has a name.
 */
export const nombreProveedor = (id: string): string => NOMBRES[id] ?? id

interface ModeloSugerido {
  readonly id: string
  readonly etiqueta: string
  readonly ayuda: string
  readonly cuotaAprox: string
  readonly recomendado: boolean
}

/** An engine that reads papers and photos, as the cloud tells of it. Its key it never tells. */
export interface ProveedorIa {
  readonly proveedor: string
  readonly modelo: string
  readonly modelosSugeridos: readonly ModeloSugerido[]
  readonly ayuda: string
  readonly cuotaAprox: string
  readonly activo: boolean
  readonly tieneLlave: boolean
  /** "bd": the business's own; "env": that of the platform. */
  readonly origenLlave: string
  readonly llaveIlegible: boolean
  readonly llaveEnmascarada: string
  /** "ok", or what went wrong. */
  readonly ultimaPrueba: string
  readonly mensajePrueba: string
  readonly fechaPrueba?: Date
}

export interface ConfiguracionIa {
  /** Those that are asked first come first. */
  readonly proveedores: readonly ProveedorIa[]
  /** Without it no key of one's own can be kept there. */
  readonly cifradoDisponible: boolean
  readonly ocrLocalActivo: boolean
  readonly ocrLocalDisponible: boolean
  /** How long each engine gets. */
  readonly segundos: number
  readonly etiquetaModo: string
}

/**
 * In seconds, while the cloud counts in milliseconds.
 */
export const SEGUNDOS = { minimo: 5, maximo: 90, paso: 5 }

function leerModelo(json: Record<string, unknown>): ModeloSugerido {
  const { id, etiqueta, ayuda, cuotaAprox, recomendado } = json
  return {
    id: leerSinBlancos(id),
    etiqueta: leerSinBlancos(etiqueta) || leerSinBlancos(id),
    ayuda: leerSinBlancos(ayuda),
    cuotaAprox: leerSinBlancos(cuotaAprox),
    recomendado: recomendado === true,
  }
}

function leerProveedor(json: Record<string, unknown>): ProveedorIa {
  const modelosSugeridos = leerObjetos(json.modelosSugeridos).map(leerModelo)
  // The recommended model goes first, then the first in the list; with no suggestions it is
  // undefined and the model below may end up blank.
  const preferido = modelosSugeridos.find(({ recomendado }) => recomendado) ?? modelosSugeridos[0]
  const { ayuda, cuotaAprox } = leerObjeto(json.ayudaModelo)
  // Text that is no date gives a Date whose time is NaN, which is turned into undefined below.
  const fecha = new Date(leerSinBlancos(json.fechaUltimaPrueba))
  // The chosen model wins, then the cloud's default, then the preferred suggestion. Flags hold
  // only when they are exactly true, so a text "true" counts as false.
  return {
    proveedor: leerSinBlancos(json.proveedor),
    modelo: leerSinBlancos(json.modelo) || leerSinBlancos(json.modeloPorDefecto) || (preferido?.id ?? ''),
    modelosSugeridos,
    ayuda: leerSinBlancos(ayuda),
    cuotaAprox: leerSinBlancos(cuotaAprox),
    activo: json.activo === true,
    tieneLlave: json.tieneLlave === true,
    origenLlave: leerSinBlancos(json.origenLlave),
    llaveIlegible: json.llaveBdIlegible === true,
    llaveEnmascarada: leerSinBlancos(json.llaveEnmascarada),
    ultimaPrueba: leerSinBlancos(json.ultimoResultadoPrueba),
    mensajePrueba: leerSinBlancos(json.mensajeUltimaPrueba),
    fechaPrueba: Number.isNaN(fecha.getTime()) ? undefined : fecha,
  }
}

/** What the cloud answered; an older one tells less. */
export function leerConfiguracionIa(respuesta: unknown): ConfiguracionIa {
  const json = leerObjeto(respuesta)
  // Engines without a numeric place get 99 and so come after those with lower ones; among equals
  // the cloud's order stays.
  const orden = ({ orden }: Record<string, unknown>) => (typeof orden === 'number' ? orden : 99)
  // 12400 ms become 12 s, and no number gives 25. The limits are applied below: 2000 ms end as 5 s
  // and 120000 ms as 90 s.
  const segundos = typeof json.timeoutMs === 'number' ? Math.round(json.timeoutMs / 1000) : 25
  // The two kinds of test treat a missing field differently: "!== false" takes it as yes, for
  // encryption and for the fallback being on, while "=== true" takes it as no, for the fallback
  // being available.
  return {
    proveedores: leerObjetos(json.proveedores)
      .sort((uno, otro) => orden(uno) - orden(otro))
      .map(leerProveedor),
    cifradoDisponible: json.cifradoDisponible !== false,
    ocrLocalActivo: json.ocrLocalActivo !== false,
    ocrLocalDisponible: json.ocrLocalDisponible === true,
    segundos: Math.min(SEGUNDOS.maximo, Math.max(SEGUNDOS.minimo, segundos)),
    etiquetaModo:
      leerSinBlancos(json.etiquetaModo) ||
      (json.modo === 'propia' ? 'Usando tu key' : 'IA de Tiendora (plataforma)'),
  }
}
