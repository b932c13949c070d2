import type { Registros } from '#data/records/Registros'
import type { Registro } from '#data/sync/Coleccion'
import { mostrarAviso } from '../dialogs/avisos'
import { confirmar } from '../dialogs/dialogos'
import type { AccionEncabezado } from '../pages/accionesEncabezado'
import { generoDe, mostrarOcultos } from './NombreRegistros'

interface OpcionesDepurador<T extends Registro> {
  /** "proveedor": the words are made of it. */
  uno: string
  lista: () => Registros<T>
  nombre: (registro: T) => string
  /** Where a hidden one is missing; without it "del listado principal". */
  deDonde?: string
  /** What somebody should know before he deletes it. */
  advertencia?: (registro: T) => string | false
  /** For what not everybody may do: answers nothing where nobody agrees to it. */
  consentir?: (registro: T, accion: 'ocultar' | 'eliminar') => Promise<unknown>
}

/** Deletes records of one kind for good, and hides those that can be hidden, each time in words. */
export class Depurador<T extends Registro> {
  constructor(private readonly de: OpcionesDepurador<T>) {}

  private async seConsiente(registro: T, accion: 'ocultar' | 'eliminar'): Promise<boolean> {
    const { consentir } = this.de
    return !consentir || Boolean(await consentir(registro, accion))
  }

  private async fijarOculto(registro: T, oculto: boolean) {
    if (!(await this.seConsiente(registro, 'ocultar'))) return
    await this.de.lista().guardar({ ...registro, oculto }, registro)
    this.avisar(oculto ? 'ocultad' : 'restaurad')
  }

  private async eliminar(registro: T) {
    if (!(await this.seConsiente(registro, 'eliminar'))) return
    await this.de.lista().borrar([registro])
    this.avisar('eliminad')
  }

  /** For a page on which somebody tidies up: done at once, unless there is something to know first. */
  botones(registro: T): AccionEncabezado[] {
    return [
      {
        icono: 'visibility_off',
        etiqueta: 'Ocultar',
        habilitado: !registro.oculto,
        alPresionar: () => this.fijarOculto(registro, true),
      },
      {
        icono: 'delete_forever',
        etiqueta: 'Eliminar permanente',
        destructiva: true,
        alPresionar: () =>
          this.de.advertencia?.(registro) ? this.preguntarYEliminar(registro) : this.eliminar(registro),
      },
    ]
  }

  /** For the menu of its row: whoever hides or deletes is asked first. */
  menu(registro: T): AccionEncabezado[] {
    const restaurar = {
      icono: 'visibility',
      etiqueta: 'Restaurar',
      alPresionar: () => this.fijarOculto(registro, false),
    }
    const ocultar = {
      icono: 'visibility_off',
      etiqueta: 'Ocultar',
      alPresionar: () => this.preguntarYOcultar(registro),
    }
    return [
      ...(registro.oculto === undefined ? [] : [registro.oculto ? restaurar : ocultar]),
      {
        icono: 'delete_outline',
        etiqueta: 'Eliminar permanentemente',
        separadorAntes: true,
        alPresionar: () => this.preguntarYEliminar(registro),
      },
    ]
  }

  private async preguntarYOcultar(registro: T) {
    const { deDonde = 'del listado principal' } = this.de
    const mensaje = `Se ocultará "${this.de.nombre(registro)}" ${deDonde}. Podrás volver a mostrarl${generoDe(this.de.uno)} activando "${mostrarOcultos(this.de.uno)}".`
    if (await confirmar(`Ocultar ${this.de.uno}`, mensaje, { confirmar: 'Ocultar' }))
      await this.fijarOculto(registro, true)
  }

  private async preguntarYEliminar(registro: T) {
    const { uno, nombre, advertencia } = this.de
    const mensaje = [
      `Se eliminará permanentemente "${nombre(registro)}". Esta acción no se puede deshacer.`,
      advertencia?.(registro),
    ]
    const opciones = { confirmar: 'Eliminar', destructiva: true }
    if (await confirmar(`Eliminar ${uno}`, mensaje.filter(Boolean).join('\n\n'), opciones))
      await this.eliminar(registro)
  }

  /** "Proveedor ocultado", "Licencia ocultada". */
  private avisar(hecho: string) {
    const { uno } = this.de
    const nombre = uno[0]!.toUpperCase() + uno.slice(1)
    mostrarAviso(nombre, `${nombre} ${hecho}${generoDe(uno)}`)
  }
}
