/** After these the session is over; whatever else goes wrong, it may still be good. */
export const DEFINITIVOS = ['sesion_invalida', 'sesion_expirada', 'sin_refresh', 'negocio_sin_nube']
