import type { Acceso } from '../Acceso'
import type { AlmacenSecretos } from '../AlmacenSecretos'
import type { Archivos } from '../Archivos'
import type { FilaSql, ValorSql } from '../BaseSqlite'
import type { BasesRemotas } from '../basesRemotas'
import type { RespuestaHttp, SolicitudHttp } from '../Http'
import type { PantallaCliente } from '../PantallaCliente'
import type { DireccionesNube, IdentidadGoogle } from '../PuertoNube'
import type { AjustesSerie, PuertoSerie } from '../PuertoSerie'
import type { ContestacionHttp, OpcionesServidorHttp, PeticionHttp, ServidorHttp } from '../ServidorHttp'
import type { Impresora, ResultadoImpresion, TipoRed } from '../Sistema'

/** Rows wait to be fetched under this key. */
export interface Descarga {
  descarga: string
}

/** The databases of the host. */
interface BasesAnfitrion extends Omit<BasesRemotas, 'consultar' | 'recorrer'> {
  /** Many rows are fetched. */
  consultar(
    base: number,
    sql: string,
    args?: readonly ValorSql[],
    aparte?: boolean,
  ): Promise<FilaSql[] | Descarga>
  recorrer(base: number, sql: string, desde: ValorSql, args?: readonly ValorSql[]): Promise<Descarga>
}

interface HttpRemoto {
  pedir(numero: number, solicitud: Omit<SolicitudHttp, 'cancelar'>): Promise<RespuestaHttp>
  cancelar(numero: number): Promise<void>
}

interface TcpRemoto {
  conectar(host: string, puerto: number, limiteMs: number): Promise<number>
}

interface SerieRemota extends Pick<PuertoSerie, 'listar'> {
  abrir(puerto: string, ajustes: AjustesSerie): Promise<number>
}

/** Open lines to devices, each known by a number. */
export interface LineasRemotas {
  recibir(linea: number): Promise<Uint8Array | undefined>
  escribir(linea: number, bytes: Uint8Array): Promise<void>
  cerrar(linea: number): Promise<void>
}

/** Live channels and ways to sign in, each known by a number. */
export interface NubeRemota {
  direcciones(): Promise<DireccionesNube>
  abrirCanal(url: string): Promise<number>
  recibir(canal: number): Promise<string | undefined>
  enviar(canal: number, texto: string): Promise<void>
  cerrarCanal(canal: number): Promise<void>
  empezarGoogle(): Promise<{ numero: number; url: string }>
  /** `abierta`: whether the browser took the address. */
  terminarGoogle(numero: number, abierta: boolean): Promise<IdentidadGoogle | undefined>
}

/** Servers for the network, each known by a number. The page fetches the requests, and answers them by theirs. */
export interface ServidorHttpRemoto extends Pick<ServidorHttp, 'direcciones'> {
  escuchar(opciones: Omit<OpcionesServidorHttp, 'atender'>): Promise<{ servidor: number; puerto: number }>
  /** Nothing once the server is closed. */
  siguiente(servidor: number): Promise<{ numero: number; peticion: PeticionHttp } | undefined>
  contestar(servidor: number, numero: number, contestacion: ContestacionHttp): Promise<void>
  cerrar(servidor: number): Promise<void>
}

/** What a page can't do by itself. */
export interface Maquina {
  impresoras(): Promise<Impresora[]>
  imprimirPdf(
    pdf: Uint8Array,
    opciones: { titulo: string; impresora: string; copias?: number },
  ): Promise<ResultadoImpresion>
  imprimirCrudo(impresora: string, bytes: Uint8Array): Promise<ResultadoImpresion>
  tiposRed(): Promise<readonly TipoRed[]>
}

/** The ports that the host offers. A new one is a line here, one in the host and one in the page. */
export interface PuertosAnfitrion {
  acceso: Acceso
  archivos: Archivos
  secretos: AlmacenSecretos
  bases: BasesAnfitrion
  http: HttpRemoto
  tcp: TcpRemoto
  serie: SerieRemota
  lineas: LineasRemotas
  nube: NubeRemota
  servidorHttp: ServidorHttpRemoto
  maquina: Maquina
  pantallaCliente: Pick<PantallaCliente, 'mostrar'>
}

type ConNombre<P extends string, T> = { [M in keyof T & string as `${P}.${M}`]: T[M] }
type Juntar<U> = (U extends unknown ? (u: U) => void : never) extends (i: infer I) => void ? I : never

/** All of them by their full name, as in "archivos.leer". */
export type FuncionesAnfitrion = Juntar<
  { [P in keyof PuertosAnfitrion]: ConNombre<P, PuertosAnfitrion[P]> }[keyof PuertosAnfitrion]
>

/** What the host tells the page. */
export interface FuncionesPagina {
  cambioRed(tipos: readonly TipoRed[]): void
  /** Something in that database couldn't be read. */
  baseDanada(archivo: string): void
}
