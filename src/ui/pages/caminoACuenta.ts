import { hayUrlLogin } from '#data/cloud/urls'
import { abrirRuta } from '#nav/routes/navegador'

/** To the form of an account: by itself the entrance asks for the PIN of a device that has one. */
export const abrirCuenta = () => abrirRuta('/auth-usuarios', { argumentos: { vincular: true } })

/** The button of whoever has no account yet; none where the program knows no cloud. */
export const caminoACuenta = () =>
  hayUrlLogin() ? { textoBoton: 'Crear cuenta o iniciar sesión', alPulsar: abrirCuenta } : {}
