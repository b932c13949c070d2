import { encargoConVenta } from '#business/document/encargoConVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { salidaDeBoleto } from '#data/database/indices'
import { inicioDelDia } from '#data/database/tiempo'
import { leerJson, leerObjeto, leerTexto, redondear2 } from '#data/database/valores'
import { describir } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscarOpcional, obtener } from '#registry'
import { hoy } from '#ui/hoy'
import { type Boleto, COLUMNAS_BOLETO } from './Boleto'

declare module '#registry' {
  interface Servicios {
    ListaBoletos: ListaBoletos
  }
}

/** Of the newest tickets one has the highest number, also where two tills gave some at once. */
const ULTIMOS = 20

/** The vehicles in the yard, and those that left today. Of the others there may be hundreds of thousands: they aren't read. */
export class ListaBoletos extends RegistrosNube<Boleto> {
  constructor() {
    const desde = inicioDelDia(new Date()).toISOString()
    super({
      tabla: 'estac_boletos',
      tipo: 'boleto',
      titulo: 'Boleto de estacionamiento',
      nombre: ({ folio }) => `Boleto #${folio}`,
      sinNumero: true,
      es: ({ salida }) => !salida || leerTexto(salida) > desde,
      indice: { nombre: 'idx_sync_hecho_boleto', clave: salidaDeBoleto, desde },
      ...describir(COLUMNAS_BOLETO),
    })
  }

  private get deAqui(): readonly Boleto[] {
    const sucursales = buscarOpcional('ListaSucursales')
    return this.todos.filter(({ sucursal }) => sucursales?.esDeAqui(sucursal) ?? true)
  }

  /** The newest first. */
  get enPatio(): readonly Boleto[] {
    return this.deAqui
      .filter(({ estado }) => estado === 'en_patio')
      .sort((uno, otro) => Number(otro.entrada) - Number(uno.entrada))
  }

  get cobradoHoy(): number {
    const desde = inicioDelDia(hoy())
    return redondear2(
      this.deAqui.reduce(
        (suma, { salida, importeCobrado }) => (salida && salida >= desde ? suma + importeCobrado : suma),
        0,
      ),
    )
  }

  /** One more than any that somebody has in his pocket. Tills that share a network begin with their own letters. */
  async siguienteFolio(): Promise<string> {
    const filas = await exigirBase().consultar<{ json: string }>(
      "SELECT json FROM sync_hecho WHERE tabla = 'estac_boletos' ORDER BY id DESC LIMIT ?",
      [ULTIMOS],
    )
    const numeros = filas.map(({ json }) =>
      Number(/\d+$/.exec(leerTexto(leerObjeto(leerJson(json)).folio))?.[0] ?? 0),
    )
    const red = buscarOpcional('ServicioRedLocal')
    const letras = red && red.config.modo !== 'nubeDirecto' ? `${red.origenActual.folioPrefijo}-` : ''
    return letras + String(Math.max(0, ...numeros) + 1).padStart(4, '0')
  }
}

/** Whose exit was charged by mistake is in the yard again once that sale is cancelled; what he paid, his ticket keeps itself. */
export const boletosConVenta = encargoConVenta('boleto', () => obtenerBoletos(), {
  vendido: {},
  abierto: {
    estado: 'en_patio',
    salida: undefined,
    importeCobrado: 0,
    boletoPerdido: false,
  },
})

export const obtenerBoletos = (): ListaBoletos => obtener('ListaBoletos', () => new ListaBoletos())
