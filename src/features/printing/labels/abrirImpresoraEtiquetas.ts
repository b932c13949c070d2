import { abrirRuta } from '#nav/routes/navegador'

/** Where the label printer of this device is chosen. */
export const abrirImpresoraEtiquetas = () =>
  abrirRuta('/modulo-impresoras-bluetooth', { consulta: { pestana: 'etiquetas' } })
