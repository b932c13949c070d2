import { folioDeUuid } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaEntregas: RegistrosNube<Entrega>
  }
}

const COLUMNAS = {
  estado: columna.opcion(['preparando', 'en_ruta', 'entregado', 'devuelto_mostrador']),
  idVenta: columna.referencia('id_venta'),
  folioVenta: columna.texto('folio_venta'),
  cliente: columna.referencia('id_cliente'),
  taller: columna.texto('nombre_cliente'),
  direccion: columna.texto('direccion_entrega'),
  repartidor: columna.texto('repartidor_nombre'),
  /** What the rider has to ask for, and what he says that he got: its sale has counted it already. */
  porCobrar: columna.numero('cobro_contra_entrega'),
  cobrado: columna.numero('monto_cobrado'),
  /** Whether he brings back the old part, and compares the new one with the mechanic's; and whether he did. */
  pideCasco: columna.siNo('recolectar_casco'),
  trajoCasco: columna.siNo('casco_recolectado'),
  pideMuestra: columna.siNo('verificar_muestra'),
  muestraIgual: columna.siNo('muestra_verificada'),
  recibio: columna.texto('quien_recibio'),
  incidencia: columna.texto('motivo_incidencia'),
  salida: columna.fecha('hora_salida'),
  /** When he was back, with or without the part. */
  entrega: columna.fecha('hora_entrega'),
  fecha: columna.fecha(),
}

/** Parts on their way to a workshop. */
export type Entrega = RegistroDe<typeof COLUMNAS>

export const folioDe = ({ idUuid }: Entrega): string => `MOTO-${folioDeUuid(idUuid)}`

export const obtenerEntregas = () =>
  obtener(
    'ListaEntregas',
    () =>
      new RegistrosNube<Entrega>({
        tabla: 'entregas_reparto',
        tipo: 'entrega_reparto',
        titulo: 'Entrega a taller',
        nombre: ({ taller }) => taller,
        sinNumero: true,
        ...describir(COLUMNAS),
      }),
  )
