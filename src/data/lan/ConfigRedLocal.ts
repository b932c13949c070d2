import { leerTexto } from '#data/database/valores'

/** How this device works in the shop: with the cloud alone, for the others, or with one that does that. */
const MODOS_RED = {
  nubeDirecto: 'nube_directo',
  servidorLocal: 'servidor_local',
  estacionLan: 'estacion_lan',
} as const
export type ModoConexionRed = keyof typeof MODOS_RED

export interface ConfigRedLocal {
  readonly modo: ModoConexionRed
  readonly nombreEquipo: string
  readonly equipoId: string
  readonly hostServidor: string
  readonly puerto: number
  readonly claveLan: string
  /** Whose network it is: another business that comes into this device has nothing to do with it. */
  readonly negocio?: string
}

export const PUERTO_LAN = 8787

export const configInicial: ConfigRedLocal = {
  modo: 'nubeDirecto',
  nombreEquipo: '',
  equipoId: '',
  hostServidor: '',
  puerto: PUERTO_LAN,
  claveLan: '',
}

function parsearModo(valor: unknown): ModoConexionRed {
  const texto = leerTexto(valor).trim().toLowerCase()
  const [modo] = Object.entries(MODOS_RED).find(([, escrito]) => escrito === texto) ?? []
  return (modo as ModoConexionRed) ?? 'nubeDirecto'
}

/** Whole digits only; anything else is the usual port. */
export const leerPuerto = (valor: unknown): number => {
  if (typeof valor === 'number') return Math.trunc(valor)
  const texto = leerTexto(valor).trim()
  return /^-?\d+$/.test(texto) ? Number(texto) : PUERTO_LAN
}

export const configDesdeJson = (json: Record<string, unknown>): ConfigRedLocal => ({
  modo: parsearModo(json.modo),
  nombreEquipo: leerTexto(json.nombreEquipo),
  equipoId: leerTexto(json.equipoId),
  hostServidor: leerTexto(json.hostServidor),
  puerto: leerPuerto(json.puerto),
  claveLan: leerTexto(json.claveLan),
  ...(json.negocio !== undefined && { negocio: leerTexto(json.negocio) }),
})

export const configAJson = (config: ConfigRedLocal) => ({ ...config, modo: MODOS_RED[config.modo] })

const LETRAS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

/** Easy to read aloud: no I, O, 0 or 1. */
export const generarClaveLan = (): string =>
  Array.from(
    crypto.getRandomValues(new Uint8Array(LETRAS_DE_CLAVE)),
    byte => LETRAS[byte % LETRAS.length],
  ).join('')

/** A shorter one is soon guessed. */
export const LETRAS_DE_CLAVE = 8

/** One reads it from another screen, or hears it called: capitals make no difference. */
export const claveComparable = (clave: string) => clave.trim().toUpperCase()

/** Where an operation was done; it travels with everything that this device records. */
export interface OrigenOperacion {
  origenCanal: string
  ramaVersion: string
  origenEquipoId: string
  origenNombre: string
  folioPrefijo: string
  etiquetaVisible: string
}

/** Channel, branch, folio prefix and name of a nameless device, for a PC and for any other. */
const ORIGENES = {
  servidorLocal: {
    pc: ['servidor_local', 'servidor_local', 'LOC', 'Caja Principal'],
    otro: ['movil_nube', 'nube_web', 'MOV', ''],
  },
  estacionLan: {
    pc: ['estacion_lan', 'servidor_local', 'LAN', 'Estación PC'],
    otro: ['movil_local', 'servidor_local', 'MLN', 'Móvil LAN'],
  },
  nubeDirecto: {
    pc: ['pc_nube', 'nube_web', 'PCN', ''],
    otro: ['movil_nube', 'nube_web', 'MOV', ''],
  },
} as const

export function origenDeConfig(config: ConfigRedLocal, esPc: boolean): OrigenOperacion {
  const nombre = config.nombreEquipo.trim()
  const [origenCanal, ramaVersion, folioPrefijo, sinNombre] = ORIGENES[config.modo][esPc ? 'pc' : 'otro']
  return {
    origenCanal,
    ramaVersion,
    origenEquipoId: config.equipoId.trim(),
    origenNombre: nombre || sinNombre,
    folioPrefijo,
    etiquetaVisible: etiquetaCanal(origenCanal, nombre),
  }
}

const CANALES: Record<string, string> = {
  web: 'Web · Nube',
  servidor_local: 'Servidor Local',
  estacion_lan: 'Estación LAN',
  movil_local: 'Móvil LAN',
  pc_nube: 'PC · Nube',
  movil_nube: 'Móvil · Nube',
  nube: 'Nube',
}

export function etiquetaCanal(canal: string, nombre: string): string {
  const codigo = canal.trim().toLowerCase()
  const etiqueta = CANALES[codigo] ?? codigo
  const deQuien = nombre.trim()
  return etiqueta && deQuien ? `${etiqueta} (${deQuien})` : etiqueta || deQuien
}
