import { totalAcordado } from '#business/price/totalAcordado'
import { folioDeUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { NOMBRE_NEGOCIO } from '#data/settings/ajustes'
import { TipoEncargo } from '#features/pos/TipoEncargo'
import { buscar, obtener } from '#registry'
import { formatearDinero } from '#ui/text/formato'

declare module '#registry' {
  interface Servicios {
    ListaEncargos: RegistrosNube<Encargo>
  }
}

const COLUMNAS = {
  estado: columna.opcion(['solicitado', 'pedido_proveedor', 'recibido', 'entregado', 'cancelado']),
  cliente: columna.referencia('id_cliente'),
  nombreCliente: columna.texto('nombre_cliente'),
  telefono: columna.texto('telefono_cliente'),
  /** What was ordered, and the product where the catalogue has it. */
  pieza: columna.texto('descripcion_pieza'),
  articulo: columna.referencia('id_producto'),
  numeroParte: columna.mayusculas('numero_parte_solicitado'),
  mayorista: columna.texto('nombre_proveedor'),
  vehiculo: columna.texto('vehiculo_referencia'),
  vin: columna.mayusculas('vin_vehiculo'),
  cantidad: columna.numero(),
  /** What the customer pays for one. */
  precio: columna.numero('precio_acordado'),
  anticipo: columna.numero('anticipo_monto'),
  promesa: columna.fecha('fecha_promesa'),
  fecha: columna.fecha(),
  /** When it was last ordered on, came, was handed over or cancelled. */
  movido: columna.fecha('fecha_estado'),
  /** Where it arrived, and lies for him. */
  sucursal: columna.referencia('id_sucursal'),
}

/** A part that the shop orders for a customer, who has paid some of it. */
export type Encargo = RegistroDe<typeof COLUMNAS>

export const folioDe = ({ idUuid }: Encargo): string => `ENC-${folioDeUuid(idUuid)}`
export const totalDe = (encargo: Encargo): number => totalAcordado([encargo])
export const restaDe = (encargo: Encargo): number =>
  Math.max(0, redondear2(totalDe(encargo) - encargo.anticipo))

/** What the customer reads when it is there. */
export function avisoDeLlegada(encargo: Encargo): string {
  const { empresaNombre } = buscar('PreferenciasApp')
  const negocio = empresaNombre === NOMBRE_NEGOCIO ? 'tu refaccionaria' : empresaNombre
  return `¡Hola ${encargo.nombreCliente}! Te avisamos de ${negocio} que ya llegó tu refacción (${encargo.pieza} · Folio ${folioDe(encargo)}). Saldo pendiente al recoger: ${formatearDinero(restaDe(encargo))}.`
}

/** They share the table of the parts that nobody had: those are orders in states of their own. */
export const obtenerEncargos = () =>
  obtener(
    'ListaEncargos',
    () =>
      new RegistrosNube<Encargo>({
        tabla: 'encargos_mostrador',
        tipo: 'encargo',
        titulo: 'Encargo',
        nombre: ({ pieza }) => pieza,
        es: ({ estado }) => !String(estado).startsWith('perdida'),
        donde: "iif(json_valid(json), coalesce(json ->> '$.estado', ''), '') NOT LIKE 'perdida%'",
        ...describir(COLUMNAS),
      }),
  )

export const encargos = new TipoEncargo<Encargo>({
  tipo: 'encargo',
  lista: obtenerEncargos,
  nombrar: encargo => `Encargo ${folioDe(encargo)}`,
  seVende: ({ cliente, nombreCliente, articulo, pieza: nombre, cantidad, precio }) => ({
    cliente,
    nombreCliente,
    lineas: [articulo ? { articulo, cantidad, precio } : { nombre, cantidad, precio }],
  }),
  abierto: { estado: 'recibido' },
  vendido: () => ({ estado: 'entregado', movido: new Date() }),
  cancelado: 'cancelado',
  aparta: {
    modulo: 'encargos_mostrador',
    como: ({ idUuid, sucursal, articulo, cantidad, nombreCliente }) => ({
      idUuid,
      sucursal,
      lineas: [{ articulo, variante: '', cantidad }],
      para: () => nombreCliente,
    }),
  },
})
