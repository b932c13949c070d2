/** Too old a browser, a private window, or a full phone. */
export const SIN_ALMACEN =
  'Aquí no se pueden guardar los datos de una tienda. Revisa que el equipo esté actualizado y tenga espacio, y que la ventana no sea privada.'
