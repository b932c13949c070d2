import type { Plataforma } from '#platform/Plataforma'

/** As much of the machine as the pieces of the kit ask for, from the browser alone. */
export function plataformaDelNavegador(): Plataforma {
  const falta = () => Promise.reject(new Error('No disponible en esta página'))
  return {
    sistema: {
      version: { version: '0', compilacion: 0 },
      zonaHoraria: 'America/Mexico_City',
      abrirEnlace: async (url: string) => Boolean(window.open(url, '_blank', 'noopener')),
      copiar: (texto: string) => navigator.clipboard.writeText(texto),
      pegar: () => navigator.clipboard.readText(),
      guardarArchivo: async () => false,
      elegirArchivos: async () => [],
      compartir: async () => false,
      impresoras: async () => [],
      imprimirPdf: falta,
    },
    archivos: { leer: async () => undefined },
  } as unknown as Plataforma
}
