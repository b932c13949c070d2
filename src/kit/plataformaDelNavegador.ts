/*
 * Builds a platform from what a browser page has: `fetch` for requests, the browser's location,
 * and fixed answers for printers, preferences, files and network. The cast at the end hides from
 * the compiler which members are left out; reading one of those gives undefined.
 */
import type { SolicitudHttp } from '#platform/Http'
import { SistemaNavegador } from '#platform/host/SistemaNavegador'
import { ubicacionNavegador } from '#platform/host/ubicacionNavegador'
import type { Plataforma } from '#platform/Plataforma'

/** As much of the machine as the pieces of the kit ask for, without a host. */
export function plataformaDelNavegador(): Plataforma {
  // Both ways of printing resolve with a reason instead of rejecting, so a caller must look at
  // `impreso`.
  const sinAnfitrion = async () => ({ impreso: false, motivo: 'Esta página no tiene impresoras.' })
  return {
    sistema: new SistemaNavegador({
      impresoras: async () => [],
      imprimirPdf: sinAnfitrion,
      imprimirCrudo: sinAnfitrion,
      tiposRed: async () => [],
    }),
    preferencias: { leer: () => undefined, guardar: async () => {} },
    archivos: { leer: async () => undefined },
    red: { tipos: ['wifi'], alCambiar: () => () => {} },
    ubicacion: ubicacionNavegador,
    nube: { direcciones: { mapa: '', autorMapa: '', lugares: '', llegar: '' } },
    http: {
      // An error status such as 404 resolves like any other answer; a failed connection rejects.
      pedir: async ({ metodo, url }: SolicitudHttp) => {
        const respuesta = await fetch(url, { method: metodo })
        return {
          estado: respuesta.status,
          encabezados: Object.fromEntries(respuesta.headers),
          cuerpo: new Uint8Array(await respuesta.arrayBuffer()),
        }
      },
    },
  } as unknown as Plataforma
}
