import { when } from 'mobx'
import { navegador } from '#nav/routes/navegador'

const PAUSA_MS = 1000

/** Ends a moment after the first page has opened: time for code that it doesn't need. */
export async function trasPrimeraPagina(): Promise<void> {
  await when(() => navegador.pagina !== undefined && navegador.pagina.nombre !== '/arranque')
  await new Promise(seguir => setTimeout(seguir, PAUSA_MS))
}
