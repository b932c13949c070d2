import type { TipoTrabajo } from './tiposTrabajo'

type Forma =
  | 'linea'
  | 'direccion'
  | 'nota'
  | 'entero'
  | 'decimal'
  | 'siNo'
  | 'opcion'
  | 'varias'
  | 'secreto'
  // Shows or hides others, and is no answer itself.
  | 'interruptor'

/** What each answer is called, in the sheet and in its row. */
export type ClaveFicha = `${'computo' | 'camaras' | 'software' | 'cotizacion'}_${string}`

/** One thing that is asked about the work. */
export interface CampoFicha {
  readonly clave: ClaveFicha
  readonly etiqueta: string
  readonly forma: Forma
  readonly opciones?: readonly string[]
  /** To these people add their own, see `opcionesPropias`. */
  readonly conPropias?: true
  /** What it says while it is off. */
  readonly apagado?: string
  /** What others begin with when it is switched on. */
  readonly propone?: Partial<Record<ClaveFicha, string>>
  /** Heading of those that begin here. */
  readonly parte?: string
  /** Only while another one has one of these values. */
  readonly si?: readonly [clave: ClaveFicha, ...valores: string[]]
}

const campo = (
  clave: ClaveFicha,
  etiqueta: string,
  forma: Forma = 'linea',
  ...opciones: string[]
): CampoFicha => ({
  clave,
  etiqueta,
  forma,
  ...(opciones.length && { opciones }),
})

const soloImpresora = (de: CampoFicha): CampoFicha => ({
  ...de,
  si: ['computo_tipo_equipo', 'IMPRESORA', 'MULTIFUNCIONAL'],
})

const desdeAqui = (parte: string, de: CampoFicha): CampoFicha => ({ ...de, parte })

interface Ficha {
  readonly titulo: string
  readonly campos: readonly CampoFicha[]
}

/** Whoever only looks at the work quotes nothing on this paper. */
const CON_COTIZACION: CampoFicha = {
  ...campo('cotizacion_incluye_cotizacion', 'Vigencia y condiciones comerciales', 'interruptor'),
  apagado: 'Solo visita/trabajo · la cotización va en documentos relacionados',
  propone: { cotizacion_vigencia_dias: '15' },
}
const soloCotizacion = (de: CampoFicha): CampoFicha => ({ ...de, si: [CON_COTIZACION.clave, 'S'] })

/** What is noted where the work is looked at before it is done, and of services of any trade. */
const DE_VISITA: readonly CampoFicha[] = [
  {
    ...campo('cotizacion_rubro', 'Rubro / área', 'varias', 'SOFTWARE', 'CAMARAS', 'COMPUTO'),
    conPropias: true,
  },
  campo('cotizacion_direccion_sitio', 'Dirección / lugar de visita', 'direccion'),
  campo('cotizacion_alcance_solicitado', 'Alcance solicitado', 'nota'),
  campo('cotizacion_necesidades_detectadas', 'Necesidades detectadas', 'nota'),
  campo('cotizacion_incluye_materiales', 'Incluye materiales', 'siNo'),
  CON_COTIZACION,
  soloCotizacion(campo('cotizacion_vigencia_dias', 'Vigencia de la cotización (días)', 'entero')),
  soloCotizacion(campo('cotizacion_condiciones_comerciales', 'Condiciones comerciales', 'nota')),
  campo('cotizacion_observaciones', 'Observaciones', 'nota'),
]

/** What is noted of each kind of work. */
// biome-ignore format: a table
export const FICHAS: Readonly<Record<TipoTrabajo, Ficha>> = {
  COMPUTO: { titulo: 'Recepción / estado del equipo', campos: [
    campo('computo_modalidad', 'Modalidad', 'opcion', 'REPARACION', 'PREVENTIVO', 'CORRECTIVO', 'INSTALACION_SOFTWARE'),
    campo('computo_tipo_equipo', 'Tipo de equipo', 'opcion', 'LAPTOP', 'ESCRITORIO', 'AIO', 'IMPRESORA', 'MULTIFUNCIONAL', 'OTRO'),
    campo('computo_marca', 'Marca'),
    campo('computo_modelo', 'Modelo'),
    campo('computo_numero_serie', 'Número de serie'),
    campo('computo_sistema_operativo', 'Sistema operativo'),
    campo('computo_capacidad_ram', 'RAM'),
    campo('computo_almacenamiento', 'Almacenamiento'),
    campo('computo_falla_reportada', 'Falla reportada', 'nota'),
    campo('computo_acceso_guardado', 'Contraseña / PIN', 'secreto'),
    campo('computo_accesorios', 'Accesorios entregados', 'varias', 'Cargador', 'Cable poder', 'Mouse', 'Teclado', 'USB', 'Cable datos', 'Toner/cartuchos', 'Bandeja'),
    campo('computo_otros_accesorios', 'Otros accesorios'),
    desdeAqui('Estado al recibir', campo('computo_enciende', 'Enciende', 'siNo')),
    campo('computo_muestra_imagen', 'Muestra imagen', 'siNo'),
    campo('computo_carga_bateria', 'Carga batería', 'siNo'),
    campo('computo_teclado_funciona', 'Teclado / touchpad', 'siNo'),
    campo('computo_humedad_mojado', 'Humedad / mojado', 'siNo'),
    campo('computo_golpes_rayones', 'Golpes / rayones', 'siNo'),
    campo('computo_pantalla_danada', 'Pantalla dañada', 'siNo'),
    desdeAqui('Impresora', soloImpresora(campo('computo_imprime', 'Imprime', 'siNo'))),
    soloImpresora(campo('computo_alimenta_papel', 'Alimenta papel', 'siNo')),
    soloImpresora(campo('computo_tiene_cartuchos', 'Tiene cartuchos/toner', 'siNo')),
    campo('computo_observaciones', 'Observaciones de recepción', 'nota'),
  ] },
  CAMARAS: { titulo: 'Ficha cámaras CCTV', campos: [
    campo('camaras_modalidad', 'Modalidad', 'opcion', 'INSTALACION', 'MANTENIMIENTO', 'REPARACION', 'SOPORTE'),
    campo('camaras_direccion_sitio', 'Dirección del sitio', 'direccion'),
    campo('camaras_tipo_instalacion', 'Tipo / alcance'),
    campo('camaras_camaras_estimadas', 'Cámaras estimadas', 'entero'),
    campo('camaras_camaras_revisadas', 'Cámaras revisadas', 'entero'),
    campo('camaras_dvr_nvr', 'DVR / NVR'),
    campo('camaras_marca_modelo_dvr', 'Marca/modelo DVR'),
    campo('camaras_cableado', 'Cableado'),
    campo('camaras_alimentacion_poe', 'Alimentación PoE', 'siNo'),
    campo('camaras_grabacion_ok', 'Grabación OK', 'siNo'),
    campo('camaras_vision_nocturna_ok', 'Visión nocturna OK', 'siNo'),
    campo('camaras_acceso_remoto_ok', 'Acceso remoto OK', 'siNo'),
    campo('camaras_fallas_detectadas', 'Fallas detectadas', 'nota'),
    campo('camaras_trabajo_realizado', 'Trabajo realizado', 'nota'),
    campo('camaras_observaciones', 'Observaciones', 'nota'),
  ] },
  SOFTWARE: { titulo: 'Software a la medida', campos: [
    campo('software_modalidad', 'Modalidad', 'opcion', 'CREACION', 'SOPORTE', 'CAPACITACION'),
    campo('software_sistema_modulo', 'Sistema / módulo'),
    campo('software_solicitud_cliente', 'Solicitud del cliente', 'nota'),
    campo('software_ambiente', 'Ambiente', 'opcion', 'PRODUCCION', 'PRUEBAS', 'CAPACITACION'),
    campo('software_usuarios_afectados', 'Usuarios afectados'),
    campo('software_tiempo_estimado_horas', 'Tiempo estimado (horas)', 'decimal'),
    campo('software_accesos_entregados', 'Accesos entregados', 'siNo'),
    campo('software_capacitacion_realizada', 'Capacitación realizada', 'siNo'),
    campo('software_asistentes', 'Asistentes'),
    campo('software_resultado', 'Resultado', 'opcion', 'RESUELTO', 'EN_PROCESO', 'PENDIENTE_CLIENTE'),
    campo('software_observaciones', 'Observaciones', 'nota'),
  ] },
  COTIZACION: { titulo: 'Ficha de visita / trabajo', campos: DE_VISITA },
  SERVICIOS: { titulo: 'Ficha de servicios prestados', campos: DE_VISITA },
}

export const CLAVES_FICHAS: readonly ClaveFicha[] = [
  ...new Set(Object.values(FICHAS).flatMap(({ campos }) => campos.map(({ clave }) => clave))),
]

const DE_OPCION: ReadonlySet<ClaveFicha> = new Set(
  Object.values(FICHAS).flatMap(({ campos }) =>
    campos.flatMap(({ clave, forma }) => (['siNo', 'opcion', 'interruptor'].includes(forma) ? clave : [])),
  ),
)

/** An answer as its row has it: others have written "s", "NA" or "Impresora" for what is one of ours. */
export function leerRespuesta(clave: ClaveFicha, escrita: string): string {
  if (!DE_OPCION.has(clave)) return escrita
  const respuesta = escrita.toUpperCase()
  return respuesta === 'NA' ? 'NP' : respuesta
}

export type RespuestasFicha = Readonly<Record<ClaveFicha, string>>

/** Those that make sense with what is answered so far; an answer shows, too, where nobody has said that it doesn't. */
export const camposVisibles = (tipo: TipoTrabajo, valores: Partial<RespuestasFicha>): readonly CampoFicha[] =>
  FICHAS[tipo].campos.filter(({ clave, si }) => {
    const [de, ...piden] = si ?? []
    const valor = de && valores[de]
    return !de || (valor ? piden.includes(valor) : Boolean(valores[clave]))
  })

export const tituloFicha = (tipo: TipoTrabajo, valores: Partial<RespuestasFicha>): string =>
  tipo === 'COTIZACION' && valores[CON_COTIZACION.clave] === 'S' ? 'Ficha de cotización' : FICHAS[tipo].titulo

/** Several in one answer, however others have parted them; the areas of work are written like ours. */
export function partesDeCampo({ conPropias }: Pick<CampoFicha, 'conPropias'>, valor: string): string[] {
  const partes = valor.split(/[,|;]+/).map(texto => texto.trim())
  const escritas = conPropias ? partes.map(texto => texto.toLocaleUpperCase('es')) : partes
  return [...new Set(escritas)].filter(texto => texto && texto !== 'OTRO')
}

/** The same as one answer. Areas of work stand as they are offered: one taken out and put back changes nothing that was signed. */
export function juntarPartes(
  { conPropias }: Pick<CampoFicha, 'conPropias'>,
  partes: readonly string[],
  ofrecidas: readonly string[],
): string {
  const orden = [...ofrecidas, ...partes]
  const puestas = conPropias
    ? partes.toSorted((una, otra) => orden.indexOf(una) - orden.indexOf(otra))
    : partes
  return puestas.join(', ')
}

const SI_NO: Readonly<Record<string, string>> = { S: 'Sí', N: 'No', NP: 'N/A' }

/** An answer as people read it. */
export function textoDeCampo(campo: Pick<CampoFicha, 'forma' | 'conPropias'>, valor: string): string {
  const { forma } = campo
  if (forma === 'siNo') return SI_NO[valor] ?? ''
  if (forma === 'varias') return partesDeCampo(campo, valor).join(', ').replaceAll('_', ' ')
  return forma === 'opcion' ? valor.replaceAll('_', ' ') : valor
}
