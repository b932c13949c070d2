import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { mostrarAviso } from '../dialogs/avisos'

/** Leads to a page whoever may open it; the others read what there is to know. */
export const abrirOExplicar = (ruta: string, titulo: string, mensaje: string): unknown =>
  seLeOfrece(ruta) ? abrirRuta(ruta) : mostrarAviso(titulo, mensaje)
