/*
 * Answers for cloud storage and light backups while holding just the time and stated size of the
 * latest backup, in memory by id_negocio. The POST overwrites that entry and the GET shows it, or
 * null before the first.
 */
import { randomUUID } from 'node:crypto'
import type { Abiertas, ConSesion } from './rutas'

/** The first of a business's devices that keeps a backup is the main one. */
const ultimos = new Map<string, { creado_en: string; bytes: number }>()

export const rutasInstalacion: Abiertas = {
  'POST /v1/instalacion/storage': ({ cuerpo }) => ({
    api_key: `llave-${cuerpo.id_instalacion}`,
    id_bucket: randomUUID(),
  }),
  'POST /v1/instalacion/storage/vincular': () => ({}),
}

export const rutasRespaldo: ConSesion = {
  'GET /v1/nube/nivel': ({ nube }) => ({ nivel: nube.nivel, equipo_nube_ligera: { soy_principal: true } }),
  'POST /v1/metricas-catalogo': ({ cuerpo }) => ({ registrados: [cuerpo.lineas].flat().length }),
  'GET /v1/respaldo-ligero': (_, { id_negocio }) => ({
    puede: true,
    ultimo: ultimos.get(id_negocio) ?? null,
  }),
  'POST /v1/respaldo-ligero': ({ nube, cuerpo }, { id_negocio }) => {
    // The size is taken from the request as stated, while the time comes from the cloud's own
    // clock.
    ultimos.set(id_negocio, { creado_en: new Date(nube.reloj()).toISOString(), bytes: Number(cuerpo.bytes) })
    return { id: randomUUID() }
  },
}
