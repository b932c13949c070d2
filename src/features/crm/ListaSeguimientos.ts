import { columna, describir, enEntrada, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaSeguimientos: RegistrosNube<Seguimiento>
  }
}

const COLUMNAS = {
  cliente: columna.referencia('id_cliente'),
  tipo: columna.opcion(['NOTA', 'SEGUIMIENTO', 'LLAMADA', 'WHATSAPP']),
  titulo: columna.texto(),
  detalle: columna.texto(),
  estado: columna.clave('ABIERTA'),
  /** What was agreed to do next, and when: only who wrote it elsewhere has said so. */
  proximaAccion: columna.texto('proxima_accion'),
  fechaProxima: columna.fecha('fecha_proxima'),
  ...enEntrada({
    /** The sale or quote that it was about. */
    documento: columna.referencia('id_venta'),
    persona: columna.referencia('id_usuario'),
  }),
}

/** A call, a message or a note about a customer. */
export type Seguimiento = RegistroDe<typeof COLUMNAS>

export const obtenerSeguimientos = (): RegistrosNube<Seguimiento> =>
  obtener(
    'ListaSeguimientos',
    () =>
      new RegistrosNube<Seguimiento>({
        tabla: 'crm_actividades',
        aparte: 'crm.seguimiento',
        tipo: 'seguimiento',
        titulo: 'Seguimiento de cliente',
        nombre: ({ titulo }) => titulo,
        ...describir(COLUMNAS),
        sinNumero: true,
        claves: { cliente: ({ cliente }) => [cliente] },
      }),
  )
