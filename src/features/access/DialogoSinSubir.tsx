import type { SinSubir } from '#data/database/cuenta'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearDinero } from '#ui/text/formato'

interface PropsSinSubir {
  faltan: SinSubir
  /** It was tried to send them. */
  intentado: boolean
  cerrar: (respuesta?: 'subir' | 'borrar') => void
}

const enPalabras = ({ cambios, ventas, importe }: SinSubir) =>
  ventas
    ? `${contar(ventas, ['venta', 'ventas'])} por ${formatearDinero(importe)}`
    : contar(cambios, ['cambio', 'cambios'])

function DialogoSinSubir({ faltan, intentado, cerrar }: PropsSinSubir) {
  return (
    <MarcoDialogo
      titulo="Otra cuenta en este equipo"
      icono="swap_horiz"
      ancho={560}
      sinSalida
      cerrar={() => cerrar()}
      // Enter takes nothing away.
      principal={{ etiqueta: 'Cancelar', alPresionar: () => cerrar() }}
      otras={[
        { etiqueta: 'Subir y continuar', icono: 'cloud_upload_outlined', alPresionar: () => cerrar('subir') },
        { etiqueta: 'Borrar y continuar', destructiva: true, alPresionar: () => cerrar('borrar') },
      ]}
    >
      {intentado && (
        <p role="alert" style={{ marginTop: 0 }}>
          No se pudo subir todo. Revisa el internet, o entra antes con la cuenta anterior.
        </p>
      )}
      <p style={{ marginTop: 0 }}>
        El negocio anterior tiene <strong>{enPalabras(faltan)}</strong> que la nube aún no tiene.
      </p>
      <p style={{ marginBottom: 0 }}>Al entrar con otro negocio, sus datos se borran de este equipo.</p>
    </MarcoDialogo>
  )
}

/** Another business is to come in, and this one's data go: what its cloud lacks needn't be lost. */
export const preguntarSinSubir = (faltan: SinSubir, intentado: boolean) =>
  abrirDialogo<'subir' | 'borrar'>(
    cerrar => <DialogoSinSubir faltan={faltan} intentado={intentado} cerrar={cerrar} />,
    'sin-subir',
  )
