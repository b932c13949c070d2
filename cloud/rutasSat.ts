/*
 * Serves two catalogs of tax keys, by search and by exact key, along with their counts and the
 * time of the last update. The catalog routes are added to rutasSat by a loop when the module
 * loads.
 */
import { buscarClaves, clavesProdServ, clavesUnidad } from './clavesSat'
import { Rechazo } from './Rechazo'
import type { ConSesion } from './rutas'

/**
 * These names become part of the paths, so renaming one moves its two routes.
 */
const catalogos = { 'clave-prod-serv': clavesProdServ, 'clave-unidad': clavesUnidad }

const conteos = {
  prodServ: { activos: Object.keys(clavesProdServ).length },
  unidad: { activos: Object.keys(clavesUnidad).length },
}

/**
 * Shared by all businesses: an update by one owner changes the time that everybody sees, while the
 * catalogs and counts stay as loaded.
 */
let ultimoSync = { fechaSync: '2026-12-01T06:00:00.000Z', mensaje: 'Catálogo actualizado' }

/** The tax authority's keys, by words and one by one. */
export const rutasSat: ConSesion = {
  'GET /v1/sat/estado-catalogo': () => ({
    conteos,
    autoUpdate: true,
    diaMes: 1,
    sincronizacionEnCurso: false,
    ultimoSync,
  }),
  'POST /v1/sat/actualizar-catalogo': ({ nube }, { rol }) => {
    if (rol !== 'dueno') throw new Rechazo(403, 'sin_permiso')
    ultimoSync = { fechaSync: new Date(nube.reloj()).toISOString(), mensaje: 'Catálogo actualizado' }
    return { conteos, mensaje: ultimoSync.mensaje }
  },
}

for (const [nombre, claves] of Object.entries(catalogos)) {
  rutasSat[`GET /v1/sat/${nombre}`] = ({ consulta }) => ({
    items: buscarClaves(claves, consulta.get('q') ?? '', Number(consulta.get('limite')) || 20),
  })
  rutasSat[`GET /v1/sat/${nombre}/:clave`] = ({ partes }) => {
    // Looked up in capitals, so h87 is sought as H87.
    const clave = partes.clave!.toUpperCase()
    if (!Object.hasOwn(claves, clave)) throw new Rechazo(404, 'no_encontrado')
    return { clave, descripcion: claves[clave] }
  }
}
