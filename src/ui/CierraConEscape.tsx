import { useAtajos } from '#nav/keyboard/useAtajos'

/** Within an open menu or list: below the page one reads that Escape closes it, not that it leaves the page. */
export function CierraConEscape({ cerrar }: { cerrar: () => void }) {
  useAtajos(30, [{ tecla: 'Escape', accion: cerrar, etiqueta: 'Cerrar menú', alEscribir: true }])
  return null
}
