import { leerFechaFlexible, leerRealFlexible } from '#data/database/valores'
import { columna, describir, enEntrada, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaConsignaciones: RegistrosNube<Consignacion>
  }
}

export const FORMAS = { efectivo: 'Efectivo', tarjeta: 'Tarjeta', transferencia: 'Transferencia' } as const

/** What was sold of one batch, and was settled with it: what is sold of it later belongs to the next one. */
const DE_LOTE = {
  lote: columna.referencia(),
  cantidad: columna.numero(),
  vendido: columna.numero(),
  comision: columna.numero(),
  /** Pieces that got lost here, and what he was paid for them. */
  perdidas: columna.numero(),
  porPerdidas: columna.numero('por_perdidas'),
}

const COLUMNAS = {
  estado: columna.opcion(['abierta', 'liquidada']),
  proveedor: columna.referencia('id_proveedor'),
  folio: columna.texto(),
  /** Of what customers pay, in percent. */
  comision: columna.numero('comision_pct'),
  gastos: columna.numero(),
  nota: columna.texto(),
  /** How the producer was paid, and out of which till. */
  forma: {
    ...columna.opcion(['', ...(Object.keys(FORMAS) as (keyof typeof FORMAS)[])], 'forma_pago'),
    escribir: (forma: string) => forma || undefined,
  },
  caja: columna.referencia('id_caja'),
  /** What the cloud worked out, and when its row changed last: of one that another program settled nothing else is known. */
  vendidoEnNube: { nombre: 'vendido', leer: leerRealFlexible },
  comisionEnNube: { nombre: 'comision', leer: leerRealFlexible },
  netoEnNube: { nombre: 'neto', leer: leerRealFlexible },
  cambiada: { nombre: 'actualizado_en', leer: leerFechaFlexible },
  ...enEntrada({
    nombreProveedor: columna.texto('nombre_proveedor'),
    fecha: columna.fecha(),
    /** When he was paid, and for what: his paper tells it for good. */
    liquidada: columna.fecha('fecha_liquidacion'),
    lotes: columna.lista(DE_LOTE),
  }),
}

/** Goods that a producer left to be sold: the shop keeps a part of what customers pay, he gets the rest. */
export type Consignacion = RegistroDe<typeof COLUMNAS>

export const productorDe = ({ proveedor, nombreProveedor }: Consignacion): string =>
  buscar('ListaProveedores').porUuid(proveedor)?.nombre ?? nombreProveedor

export const obtenerConsignaciones = () =>
  obtener(
    'ListaConsignaciones',
    () =>
      new RegistrosNube<Consignacion>({
        tabla: 'consignaciones',
        aparte: 'consignacion',
        tipo: 'consignacion',
        titulo: 'Consignación',
        nombre: ({ folio }) => folio,
        ...describir(COLUMNAS),
      }),
  )
