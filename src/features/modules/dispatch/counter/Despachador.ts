/*
 * Holds the note that a counter is putting together, saves it, and shows it to the customer
 * meanwhile. The lines live in the form's `lineas`; `renglones` reads and changes them there, so
 * checking and saving work on what the screen shows. Saving agrees on prices, stores the note and
 * keeps it as `ultima`, but leaves the form as it is: the caller has to call `siguiente`
 * afterwards. `alCerrar` ends the customer's view.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { acordarPrecios } from '#business/consent/bajarPrecio'
import { uuidDeNombre } from '#data/database/ids'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { empezarOtro, lineasAcordadas, renglonesDeVenta } from '#features/catalogue/puertas'
import { mostrarAlCliente } from '#features/devices/puertas'
import { navegador } from '#nav/routes/navegador'
import { Formulario } from '#ui/forms/Formulario'
import { cantidadPesada, formatearDinero } from '#ui/text/formato'
import { folioDeNota, type NotaDespacho, obtenerNotas } from '../ListaNotas'

interface DatosNota {
  despachador: string
  cliente: string
  lineas: readonly Renglon[]
}

const MAXIMO_RENGLONES = 80

/** Gathers what a customer takes, note after note; he follows it on his screen. */
export class Despachador {
  /** The note that was made last: its code can be shown again. */
  ultima: NotaDespacho | undefined
  readonly f: Formulario<DatosNota, NotaDespacho>
  /**
   * Field initialisers run before the constructor's body, so `f` isn't there yet; both functions
   * look it up only when called.
   */
  readonly renglones = renglonesDeVenta({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
  })
  readonly alCerrar: () => void

  constructor() {
    this.f = new Formulario<DatosNota, NotaDespacho>(
      { despachador: nombreUsuario(), cliente: '', lineas: [] },
      {
        campos: {
          despachador: {
            etiqueta: 'Nombre del despachador',
            maximo: 80,
            obligatorio: 'El despachador debe tener de 1 a 80 letras',
          },
          cliente: { etiqueta: 'Cliente (opcional)', maximo: 80 },
        },
        // An empty note and one of 81 lines are refused here; what is wrong within the lines,
        // `renglones` tells.
        revisar: ({ lineas }) => {
          if (!lineas.length || lineas.length > MAXIMO_RENGLONES)
            return { campo: 'lineas', mensaje: `La nota necesita de 1 a ${MAXIMO_RENGLONES} renglones` }
          return this.renglones.falla
        },
        completar: () => this.renglones.completarVariantes(),
        guardar: (datos, identidad) => this.guardar(datos, identidad),
        alFallar: 'No se pudo guardar la nota. Sus renglones siguen aquí.',
      },
    )
    // `ultima` is tracked by reference alone, so the saved note itself isn't wrapped by MobX.
    // `autoBind` lets the methods be handed over without their object.
    makeAutoObservable(
      this,
      { f: false, renglones: false, ultima: observableRef, alCerrar: false },
      { autoBind: true },
    )
    // Remembers the page in front when this was made; while another is in front, the function
    // below gives nothing to show.
    const { pagina } = navegador
    // A note may wait half-made while somebody pays at the till.
    this.alCerrar = mostrarAlCliente(() => (navegador.pagina === pagina ? this.paraCliente : undefined))
  }

  private get paraCliente() {
    const { renglones } = this
    return {
      titulo: this.f.datos.cliente.trim() || 'Despacho',
      lineas: renglones.todos.map(renglon => ({
        texto: `${cantidadPesada(renglon.cantidad)} × ${renglones.nombreDe(renglon)}`,
        importe: formatearDinero(renglones.importeDe(renglon)),
      })),
      total: formatearDinero(renglones.importe),
    }
  }

  /**
   * Gives `undefined`, with nothing stored, where the prices aren't agreed on. The id derives from
   * the form's `identidad` and the folio from the id, so the same identity leads to the same note.
   */
  private async guardar({ despachador, cliente, lineas }: DatosNota, identidad: string) {
    const renglones = lineasAcordadas(this.renglones, lineas)
    if (!(await acordarPrecios(renglones))) return undefined
    // Its code may reach the till before its row does: both make the same one.
    const idUuid = uuidDeNombre(`nota_despacho:${identidad}`)
    const lista = obtenerNotas()
    const nota = await lista.guardar(
      lista.nuevo({
        idUuid,
        despachador,
        cliente,
        renglones,
        folio: folioDeNota(idUuid),
        sucursal: idSucursalActual() ?? '',
        fecha: new Date(),
      }),
    )
    // After an `await` the code no longer runs inside the MobX action, so the change needs one of
    // its own.
    runInAction(() => {
      this.ultima = nota
    })
    return nota
  }

  /** For the next customer; whoever dispatches stays. */
  siguiente() {
    empezarOtro(this.f, this.renglones, { cliente: '' })
  }
}
