/** Documents to try the acceptance with; nobody is bound by them. */
export const legales = [
  {
    id: 'terminos-2026-12',
    tipo: 'terminos',
    version: '2026-12-01',
    texto:
      'Texto de prueba de los términos y condiciones.\n\nNo obliga a nadie: esta nube es solo para probar.',
  },
  {
    id: 'aviso-2026-12',
    tipo: 'aviso_privacidad',
    version: '2026-12-01',
    texto: 'Texto de prueba del aviso de privacidad.\n\nLos datos se quedan en este equipo.',
  },
]
