import { hayUrlLogin } from '#data/cloud/urls'
import { abrirRuta } from '#nav/routes/navegador'

/** The button of whoever has no account yet; none where the program knows no cloud. */
export const caminoACuenta = () =>
  hayUrlLogin()
    ? {
        textoBoton: 'Crear cuenta o iniciar sesión',
        alPulsar: () => abrirRuta('/auth-usuarios', { argumentos: { vincular: true } }),
      }
    : {}
