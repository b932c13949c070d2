import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { leerJson, leerObjetos } from '#data/database/valores'
import { borrarSeguro, guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { hashPin, verificarHashPin } from '#data/secure/pin'
import type { FichaVendedor } from '#platform/Acceso'
import { crearTurno } from '#platform/crearTurno'
import { ErrorValidacion } from '#platform/ErrorValidacion'
import type { Plataforma } from '#platform/Plataforma'
import { normalizarUsuario, validarNombreUsuarioLocal, validarPin } from './reglasVendedor'

export const CLAVE_VENDEDORES = 'usuarios_locales_v1'

type Guardada = Record<string, unknown>

const leerFicha = ({ hash: _, es_pin, negocio, ...ficha }: Guardada): FichaVendedor => ({
  ...ficha,
  id: Number(ficha.id),
  usuario: String(ficha.usuario),
  rol: String(ficha.rol ?? 'VENDEDOR'),
  activo: ficha.activo === true,
})

/** Nobody noted whose the oldest are. */
const trabajaEn =
  (negocio: string) =>
  ({ negocio: suyo }: Guardada) =>
    typeof suyo !== 'string' || mismaClaveEmpresa(suyo, negocio)

const enTurno = crearTurno()

/** The sellers of this device, each with the digest of his PIN. It opens the business that he works for, and no other. */
export class VendedoresGuardados {
  constructor(private readonly puertos: Pick<Plataforma, 'secretos'>) {}

  /** Fails where they can't be opened: taken for nobody, they would be written over. */
  private async leer(): Promise<Guardada[]> {
    const fichas = leerObjetos(leerJson(await leerSeguro(CLAVE_VENDEDORES, this.puertos)))
    return fichas.filter(f => Number.isInteger(f.id) && typeof f.usuario === 'string')
  }

  private escribir = (fichas: readonly Guardada[]) =>
    guardarSeguro(CLAVE_VENDEDORES, JSON.stringify(fichas), this.puertos)

  async de(negocio: string): Promise<FichaVendedor[]> {
    return (await this.leer()).filter(trabajaEn(negocio)).map(leerFicha)
  }

  /** Whoever that name and PIN belong to, if he may still come in. An unknown name takes as long as a wrong PIN. */
  async conPin(negocio: string, nombre: string, pin: string): Promise<FichaVendedor | undefined> {
    const fichas = (await this.leer()).filter(trabajaEn(negocio))
    const ficha = fichas.find(f => f.usuario === normalizarUsuario(nombre))
    const coincide = await verificarHashPin(pin, ficha && String(ficha.hash ?? ''))
    return coincide && ficha?.activo === true ? leerFicha(ficha) : undefined
  }

  /** Name and PIN follow the rules, and nobody has that name yet. */
  agregar(nombre: string, pin: string, negocio: string): Promise<FichaVendedor> {
    return enTurno(async () => {
      const usuario = normalizarUsuario(nombre)
      validarNombreUsuarioLocal(usuario)
      validarPin(pin)
      const fichas = await this.leer()
      if (fichas.filter(trabajaEn(negocio)).some(f => f.usuario === usuario))
        throw new ErrorValidacion('Ese usuario ya existe en este equipo')
      const ficha = {
        id: Math.min(0, ...fichas.map(f => Number(f.id))) - 1,
        usuario,
        rol: 'VENDEDOR',
        activo: true,
        hash: await hashPin(pin),
        es_pin: true,
        negocio,
      }
      await this.escribir([...fichas, ficha])
      return leerFicha(ficha)
    })
  }

  private cambiarFicha(id: number, cambios: Guardada): Promise<void> {
    return enTurno(async () => {
      const fichas = await this.leer()
      if (!fichas.some(f => f.id === id)) throw new ErrorValidacion('Usuario no encontrado')
      await this.escribir(fichas.map(f => (f.id === id ? { ...f, ...cambios } : f)))
    })
  }

  async cambiarPin(id: number, pin: string): Promise<void> {
    validarPin(pin)
    await this.cambiarFicha(id, { hash: await hashPin(pin), es_pin: true })
  }

  activar(id: number, activo: boolean): Promise<void> {
    return this.cambiarFicha(id, { activo })
  }

  /** What he may ask his owner's consent for. */
  fijarPolitica(id: number, politica: Readonly<Record<string, boolean>>): Promise<void> {
    const facultades = Object.entries(politica).filter(([clave]) => /^(puede|auth)_/.test(clave))
    return this.cambiarFicha(id, Object.fromEntries(facultades))
  }

  /** The business that they worked for goes on as another one. */
  llevar(de: string, a: string): Promise<void> {
    return enTurno(async () => {
      const fichas = await this.leer()
      const suyos = fichas.filter(trabajaEn(de))
      if (suyos.length) await this.escribir(fichas.map(f => (suyos.includes(f) ? { ...f, negocio: a } : f)))
    })
  }

  /** The business that they worked for has left this device. */
  olvidarDe(negocio: string): Promise<void> {
    return enTurno(async () => {
      const seVa = trabajaEn(negocio)
      const quedan = (await this.leer()).filter(ficha => !seVa(ficha))
      await (quedan.length ? this.escribir(quedan) : borrarSeguro(CLAVE_VENDEDORES, this.puertos))
    })
  }
}
