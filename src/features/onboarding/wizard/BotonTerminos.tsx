/*
 * Opens the terms in a dialog whose code is loaded lazily, from a button or by calling the
 * function directly.
 */
import { abrirDialogo } from '#ui/dialogs/abrirDialogo'
import { Boton } from '#ui/fields/Boton'
import { vistaPerezosa } from '#ui/vistaPerezosa'

const DialogoTerminos = vistaPerezosa(async () => (await import('./DialogoTerminos')).DialogoTerminos)

/**
 * Exported apart from the button because the welcome step binds it to F3.
 */
export const mostrarTerminos = () =>
  abrirDialogo<void>(cerrar => <DialogoTerminos cerrar={cerrar} />, 'terminos')

/** The way to what one agrees to. */
export const BotonTerminos = () => (
  <Boton
    variante="texto"
    icono="description_outlined"
    etiqueta="Ver términos y aviso de privacidad"
    alPresionar={() => void mostrarTerminos()}
  />
)
