/*
 * Describes the shop's vehicles and keeps them as a cloud list that the rest of the fleet code
 * refers to by UUID. Columns inside `enEntrada` are details stored apart from the table's own
 * ones. The list adds no methods: loading, lookup and saving come from `RegistrosNube`.
 */
import { columna, describir, enEntrada, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaUnidades: ListaUnidades
  }
}

/**
 * These strings are stored in the rows, and `as const` turns them into the exact values that
 * `carroceria` may take. The same goes for `CONDICIONES`.
 */
export const CARROCERIAS = ['HATCH', 'SEDAN', 'SUV', 'PICKUP', 'VAN', 'CAMION', 'MOTO', 'OTRO'] as const
export const CONDICIONES = ['BUENO', 'EXCELENTE', 'REGULAR', 'MALO', 'FUERA_SERVICIO'] as const
/**
 * In litres per 100 km, so 200 km come to 17 litres.
 */
const CONSUMO_USUAL = 8.5

const COLUMNAS = {
  nombre: columna.texto(),
  marca: columna.texto(),
  modelo: columna.texto(),
  placas: columna.mayusculas(),
  /** Many rows of long ago say no of vehicles that are on the road: no list goes by it. */
  activa: columna.siUsual(),
  odometroKm: columna.numero('odometro_km'),
  notas: columna.texto(),
  ...enEntrada({
    anio: columna.numero(),
    niv: columna.mayusculas(),
    numeroMotor: columna.mayusculas('numero_motor'),
    color: columna.texto(),
    carroceria: columna.opcion(CARROCERIAS, 'tipo_carroceria'),
    condicion: columna.opcion(CONDICIONES),
    /** Litres in 100 km. */
    consumo: columna.numeroUsual(CONSUMO_USUAL, 'consumo_l_por_100'),
  }),
}

/** A vehicle of the shop. */
export type Unidad = RegistroDe<typeof COLUMNAS>

export class ListaUnidades extends RegistrosNube<Unidad> {
  constructor() {
    super({
      tabla: 'flota_unidades',
      aparte: 'flota.unidad',
      tipo: 'unidad_flota',
      titulo: 'Unidad',
      nombre: ({ nombre }) => nombre,
      sinNumero: true,
      ...describir(COLUMNAS),
    })
  }
}

/**
 * The registry holds the list under this name, so callers share one set of loaded vehicles.
 */
export const obtenerListaUnidades = (): ListaUnidades => obtener('ListaUnidades', () => new ListaUnidades())

/** "Nissan NP300 2019" */
export const modeloDe = ({ marca, modelo, anio }: Unidad): string =>
  [marca, modelo, anio || ''].filter(Boolean).join(' ')
