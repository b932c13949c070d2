/** Runs beside the page: a long report takes many seconds, and the till goes on meanwhile. */

import { atenderEnHilo } from '#business/paper/enHilo'
import { dibujarReporte } from './pdfReporte'

atenderEnHilo(dibujarReporte)
