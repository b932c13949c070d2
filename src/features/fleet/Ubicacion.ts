import { columna, describir, type RegistroDe } from '#data/records/columna'

const COLUMNAS = {
  /** "dia": all of a day. "vivo": where he is, and what no row of a day holds yet. */
  clase: columna.opcion(['vivo', 'dia']),
  persona: columna.referencia(),
  /** As the account server knows him: only he writes it. */
  idCuenta: columna.clave('', 'id_cuenta'),
  dispositivo: columna.clave('', 'id_dispositivo'),
  equipo: columna.clave('', 'origen_cliente'),
  dia: columna.dia(),
  /** See `empacarPuntos`. */
  puntos: columna.texto(),
  km: columna.numero(),
  latitud: columna.numeroOpcional(),
  longitud: columna.numeroOpcional(),
  precision: columna.numeroOpcional('precision_metros'),
  kmh: columna.numero('velocidad_kmh'),
  /** By the clock that all share. */
  ms: columna.numero('reportado_ms'),
  intervalo: columna.numero('intervalo_seg'),
  compartiendo: columna.siNo(),
}

/** What the office knows of where somebody is and was, of one of his devices. */
export type Ubicacion = RegistroDe<typeof COLUMNAS>

export const columnasUbicacion = describir(COLUMNAS)
