/** What the entrance knows when it is drawn. */
export interface SituacionLogin {
  tieneClaveLocal: boolean
  tieneUsuarios: boolean
  cuentaLigada: boolean
  /** Support can open a device whose PIN was forgotten. */
  haySoporte: boolean
  /** What opens this device is lost: no PIN does any more. */
  sinLlaves: boolean
  /** There is a login server, and Google can tell who somebody is. */
  hayNube: boolean
  hayGoogle: boolean
  /** The user chose the account instead of the PIN; or came to tie this device to one. */
  modoCuenta: boolean
  modoVincular: boolean
  hayIdentidad: boolean
  /** Somebody works here already, and may go back to that. */
  sesionAbierta: boolean
}

/** Which ways in are offered. */
export function modosLogin(s: SituacionLogin) {
  const modoPin = (s.tieneClaveLocal || s.sinLlaves) && !s.modoCuenta && !s.modoVincular
  const ofreceRegistro = s.hayNube && !modoPin
  const recuperaConCuenta = modoPin && s.hayNube && s.cuentaLigada
  const recuperaConSoporte = modoPin && s.haySoporte
  return {
    modoPin,
    /** An e-mail and the password of an account. */
    modoNube: s.hayNube && !modoPin,
    /** The PIN alone: whose device this is stands above it. */
    modoDesbloqueo: modoPin && s.hayIdentidad && !s.sinLlaves,
    sinLlaves: modoPin && s.sinLlaves,
    recuperaConCuenta,
    recuperaConSoporte,
    recuperaPin: recuperaConCuenta || recuperaConSoporte,
    puedeCambiarACuenta: modoPin && s.hayNube,
    /** Whoever changes to it, or has forgotten his PIN, finds Google there, too. */
    cuentaConGoogle: modoPin && s.hayNube && s.hayGoogle,
    puedeVolverAlPin: (s.tieneClaveLocal || s.sinLlaves) && s.modoCuenta && !s.modoVincular,
    ofreceRegistro,
    // Where the account has gone and nobody has a PIN, its employees guard nothing any more.
    ofreceSinCuenta:
      !(s.tieneUsuarios && s.cuentaLigada) && !s.tieneClaveLocal && !s.sinLlaves && !s.sesionAbierta,
    ofreceVolver: s.sesionAbierta,
    ofreceGoogle: ofreceRegistro && s.hayGoogle,
  }
}

export function textoModo(
  modos: ReturnType<typeof modosLogin>,
  pinOlvidado = false,
  otroNegocio = '',
): string {
  if (otroNegocio) return `Entra otra vez con tu cuenta para cambiar a ${otroNegocio}.`
  if (pinOlvidado) return 'Entra con tu cuenta y elige otro PIN para este equipo.'
  if (modos.sinLlaves) return textoSinLlaves(modos)
  if (modos.modoDesbloqueo) return 'Desbloquea con tu PIN. No necesitas internet.'
  if (modos.modoPin)
    return 'Entra con el PIN de este equipo: el dueño es «administrador» y cada vendedor usa el usuario que el dueño le dio. No necesitas internet.'
  if (!modos.modoNube) return 'En este equipo no hay una cuenta en la nube configurada.'
  return modos.ofreceGoogle
    ? 'Inicia sesión o regístrate con tu correo y contraseña, o con tu cuenta de Google.'
    : 'Inicia sesión con el correo y contraseña de tu cuenta.'
}

/** Its data are whole, and stay shut to whoever took away what protects them. */
const textoSinLlaves = ({ recuperaConSoporte, puedeCambiarACuenta }: ReturnType<typeof modosLogin>) => {
  const salidas = [
    recuperaConSoporte && 'pide a soporte un código para crear otro PIN',
    puedeCambiarACuenta && 'entra con la cuenta del negocio',
  ].filter(Boolean)
  const salida = salidas.length
    ? `Para abrirlo, ${salidas.join(' o ')}.`
    : 'Para abrirlo, recupera la carpeta «secretos» de una copia de este equipo y ponla junto a los datos de Tiendora.'
  return `Los datos de la tienda están completos, pero este equipo perdió lo que guarda sus PIN y ya ninguno lo abre. ${salida}`
}

export const esCorreoLogin = (texto: string) => /^[^\s@]{1,64}@[^\s@]{1,190}\.[^\s@]{2,}$/.test(texto.trim())

const textosRegistro: Record<string, string> = {
  credenciales_invalidas: 'Correo o contraseña incorrectos.',
  limite_peticiones: 'Demasiados intentos. Espera un rato e inténtalo de nuevo.',
  correo_existe: 'Ese correo ya tiene cuenta. Inicia sesión o usa otro correo.',
  correo_temporal_no_permitido: 'Usa un correo permanente; no se permiten correos temporales.',
  correo_no_confirmado: 'Confirma tu correo antes de usar la nube. Revisa tu bandeja o reenvía la liga.',
}

export const textoErrorRegistro = ({ codigo, message }: { codigo: string; message: string }) =>
  textosRegistro[codigo] ?? message

interface DatosCuenta {
  correo: string
  nombre: string
  negocio: string
  contrasena: string
  confirmar: string
  aceptados: boolean
}

const CORREO_REGISTRO =
  /^[A-Za-z0-9.!#$%&'*+/=?^_`{|}~-]{1,64}@[A-Za-z0-9-]+(\.[A-Za-z0-9-]+)*\.[A-Za-z0-9-]{2,}$/

function esCorreoRegistro(texto: string): boolean {
  const [local = ''] = texto.split('@')
  return CORREO_REGISTRO.test(texto) && !/^[.+]|\.$|\.\./.test(local)
}

/** The first thing that is wrong with a new account's data, and in which field. */
export function revisarCuentaNueva(
  d: DatosCuenta,
): { campo: keyof DatosCuenta; mensaje: string } | undefined {
  const reglas: [keyof DatosCuenta, boolean, string][] = [
    ['correo', esCorreoRegistro(d.correo.trim()), 'Escribe un correo válido'],
    ['nombre', d.nombre.trim() !== '', 'Escribe tu nombre'],
    ['negocio', d.negocio.trim() !== '', 'Escribe el nombre del negocio'],
    ['contrasena', d.contrasena.length >= 10, 'La contraseña debe tener al menos 10 caracteres'],
    ['confirmar', d.confirmar === d.contrasena, 'La confirmación no coincide con la contraseña'],
    ['aceptados', d.aceptados, 'Acepta los términos y el aviso de privacidad'],
  ]
  const [campo, , mensaje] = reglas.find(([, bien]) => !bien) ?? []
  return campo && { campo, mensaje: mensaje! }
}
