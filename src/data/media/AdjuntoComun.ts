import { columna, describir, enEntrada, type RegistroDe } from '#data/records/columna'
import type { RegistrosNube } from '#data/records/RegistrosNube'

const columnasDe = (registro: string) => ({
  /** UUID of the record that it belongs to. */
  registro: columna.referencia(registro),
  leyenda: columna.texto('caption'),
  /** Under which the cloud has it; empty while it waits on the device that took it. */
  imagen: columna.texto('imagen_url'),
  ...enEntrada({
    /** A paper's file name; empty for a picture. */
    papel: columna.texto('nombre_archivo'),
    clase: columna.texto('tipo_documento'),
  }),
})

/** A photo or a paper of a record, as all devices know of it. */
export type AdjuntoComun = RegistroDe<ReturnType<typeof columnasDe>>
export type AdjuntosComunes = RegistrosNube<AdjuntoComun>

/** For a store of them. `registro`: the column that names their record. */
export const comoAdjuntos = (registro: string) => ({
  ...describir(columnasDe(registro)),
  nombre: ({ leyenda, papel }: AdjuntoComun) => leyenda || papel || 'Foto',
  sinNumero: true as const,
  claves: { registro: ({ registro: id }: AdjuntoComun) => [id] },
})
