import { buscarPagina } from '#nav/routes/lugares'
import { buscar } from '#registry'
import { abrirLugar } from '#ui/pages/abrirLugar'

/** To a page, or to the tab that stands for it. */
export async function irALugar(ruta: string, ajuste?: string): Promise<void> {
  const tab = ruta === '/' ? 'inicio' : buscarPagina(ruta)?.tab
  // A page is only left when the user closes it: nobody waits for that here.
  if (tab) buscar('EstadoPestanasVentas').irAPestanaShell(tab)
  else void abrirLugar(ruta, ajuste)
}
