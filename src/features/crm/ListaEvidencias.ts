import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaEvidencias: RegistrosNube<Evidencia>
  }
}

const COLUMNAS = {
  hoja: columna.referencia('id_servicio'),
  leyenda: columna.texto('caption'),
  /** Under which the cloud has the picture; empty while it waits on the device that took it. */
  imagen: columna.texto('imagen_url'),
}

/** A photo of a sheet, as all stations know of it. */
export type Evidencia = RegistroDe<typeof COLUMNAS>

export const obtenerEvidencias = (): RegistrosNube<Evidencia> =>
  obtener(
    'ListaEvidencias',
    () =>
      new RegistrosNube<Evidencia>({
        tabla: 'crm_evidencias',
        tipo: 'evidencia_hoja',
        titulo: 'Foto de una hoja',
        nombre: ({ leyenda }) => leyenda || 'Foto',
        ...describir(COLUMNAS),
        sinNumero: true,
        claves: { hoja: ({ hoja }) => [hoja] },
      }),
  )
