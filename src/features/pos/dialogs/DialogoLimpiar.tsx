import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'

export function DialogoLimpiar({ cerrar }: { cerrar: (eleccion?: 'en_espera' | 'limpiar') => void }) {
  const enEspera = () => cerrar('en_espera')
  return (
    <MarcoDialogo
      titulo="Nueva venta"
      ancho={520}
      hoja
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Limpiar venta', alPresionar: () => cerrar('limpiar') }}
      otras={[{ etiqueta: 'Dejar en espera', icono: 'pause_rounded', alPresionar: enEspera }]}
      atajos={[{ tecla: 'F6', accion: enEspera, etiqueta: 'Dejar en espera' }]}
    >
      ¿Deseas dejarla en espera o limpiar la venta actual?
    </MarcoDialogo>
  )
}
