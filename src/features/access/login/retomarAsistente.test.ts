/*
 * Runs the real function against a cloud server started for each case. An account is created, a
 * row may be put into its cloud, and the device signs in; then the wizard's state is compared
 * before and after the call.
 */
import { expect, it } from 'vitest'
import { subir } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { entrarDePrueba } from '#data/sync/pruebas'
import { retomarAsistente } from './retomarAsistente'

it.each([
  ['an account as new as the device', undefined, true],
  ['modules', { tabla: 'configuracion', campos: { clave: 'modulos', valor: { credito: true } } }, false],
  ['goods', { tabla: 'productos', campos: { nombre: 'CLAVO' } }, false],
])(
  'the first-run wizard comes back only where no device has said what is sold: %s',
  async (_, fila, vuelve) => {
    // The row goes up before this device signs in, as if another one had sent it. The false
    // checked before the call shows that a later true comes from `retomarAsistente`.
    const servidor = new ServidorNube()
    await servidor.escuchar()
    const cuenta = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana' }
    const { negocio } = crearCuenta(servidor.nube, cuenta)
    if (fila) subir(servidor.nube.almacen, negocio, 'dueno', [{ ...fila, id: nuevoUuid() }])
    await entrarDePrueba(servidor.url)
    expect(requiereAsistenteInicial()).toBe(false)
    await retomarAsistente()
    expect(requiereAsistenteInicial()).toBe(vuelve)
    await servidor.cerrar()
  },
)
