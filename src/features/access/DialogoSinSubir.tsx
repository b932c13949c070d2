/*
 * Asks what to do with data that exist only on this device before another business takes their
 * place. The caller gets one of three answers, or none when the dialog is cancelled; nothing is
 * uploaded, saved or deleted here. What is still unsent is first put into words, and that same
 * text decides whether uploading is offered at all.
 */
import type { SinSubir } from '#data/database/cuenta'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearDinero } from '#ui/text/formato'

/**
 * The caller does the work each answer names, and may ask again afterwards with `intentado` or
 * `respaldado` set.
 */
type Respuesta = 'subir' | 'respaldar' | 'borrar'

interface PropsSinSubir {
  /** What the cloud could still get … */
  faltan: SinSubir
  /** … and what it never will, in words. */
  soloAqui: string
  /** What neither the cloud nor a backup keeps. */
  avisos: readonly string[]
  /** It was tried to send them. */
  intentado: boolean
  /**
   * A backup exists already: the button for one goes away and the text mentions it instead.
   */
  respaldado: boolean
  /**
   * Called without an answer, it means cancelled.
   */
  cerrar: (respuesta?: Respuesta) => void
}

/**
 * Loose changes are named only where there are no sales. With 2 sales, 5 changes and 3 photos it
 * tells of the sales with their amount and of the photos; with 5 changes alone, of those. All at
 * zero gives an empty text, on which the dialog relies.
 */
const enPalabras = ({ cambios, medios, ventas, importe }: SinSubir) =>
  [
    ...(ventas ? [`${contar(ventas, ['venta', 'ventas'])} por ${formatearDinero(importe)}`] : []),
    ...(cambios && !ventas ? [contar(cambios, ['cambio', 'cambios'])] : []),
    ...(medios ? [contar(medios, ['foto', 'fotos'])] : []),
  ].join(' y ')

function DialogoSinSubir({ faltan, soloAqui, avisos, intentado, respaldado, cerrar }: PropsSinSubir) {
  // Empty when the cloud lacks nothing: then the upload button, the alert and the sentence about
  // the cloud all drop out together.
  const sinSubir = enPalabras(faltan)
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
        ...(sinSubir
          ? [
              {
                etiqueta: 'Subir y continuar',
                icono: 'cloud_upload_outlined',
                alPresionar: () => cerrar('subir'),
              },
            ]
          : []),
        ...(respaldado
          ? []
          : [{ etiqueta: 'Guardar respaldo', icono: 'save_alt', alPresionar: () => cerrar('respaldar') }]),
        { etiqueta: 'Borrar y continuar', destructiva: true, alPresionar: () => cerrar('borrar') },
      ]}
    >
      {intentado && sinSubir && (
        <p role="alert" style={{ marginTop: 0 }}>
          No se pudo subir todo. Revisa el internet, o entra antes con la cuenta anterior.
        </p>
      )}
      {sinSubir && (
        <p style={{ marginTop: 0 }}>
          El negocio anterior tiene <strong>{sinSubir}</strong> que la nube aún no tiene.
        </p>
      )}
      {soloAqui && (
        <p style={{ marginTop: 0 }}>
          Solo en este equipo hay: <strong>{soloAqui}</strong>. Eso no se sube a la nube.
        </p>
      )}
      <p style={{ marginBottom: 0 }}>
        Al entrar con otro negocio, sus datos se borran de este equipo.
        {avisos.map(aviso => ` ${aviso}.`)}
        {respaldado && ' Ya tienes un respaldo.'}
      </p>
    </MarcoDialogo>
  )
}

/** Another business is to come in, and this one's data go: what its cloud lacks needn't be lost. */
export const preguntarSinSubir = (props: Omit<PropsSinSubir, 'cerrar'>) =>
  abrirDialogo<Respuesta>(cerrar => <DialogoSinSubir {...props} cerrar={cerrar} />, 'sin-subir')
