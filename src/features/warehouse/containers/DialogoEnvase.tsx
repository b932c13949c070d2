/*
 * Turns a container, or nothing, into a form of text fields, and the typed text back into a
 * container that is stored. nuevoFormulario does both conversions; DialogoEnvase shows the form in
 * a dialog and hands its outcome to whoever opened it through cerrar.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { type Envase, obtenerEnvases } from './envases'

const SIN_NUMERO = 'Escribe un número'

/**
 * Numbers become text here: a deposit of 25 is shown as "25.00". A tare of 0 shows "0", while a
 * missing one leaves the field empty, so the two stay apart.
 */
const nuevoFormulario = (envase?: Envase) =>
  new Formulario(
    {
      nombre: envase?.nombre ?? '',
      deposito: envase?.deposito.toFixed(2) ?? '',
      codigo: envase?.codigo ?? '',
      stock: envase ? String(envase.stockPropio) : '',
      tara: envase?.taraKg === undefined ? '' : String(envase.taraKg),
    },
    {
      campos: {
        nombre: {
          etiqueta: 'Nombre',
          pista: 'Garrafón, reja, cilindro…',
          obligatorio: 'Escribe cómo se llama',
          autoFocus: true,
          maximo: 100,
        },
        deposito: {
          etiqueta: 'Depósito por pieza',
          pista: '0 si no se deja nada',
          tipo: 'dinero',
          obligatorio: 'Escribe cuánto se deja por cada uno, o 0',
          invalido: SIN_NUMERO,
        },
        codigo: { etiqueta: 'Código', maximo: 64, sinCorreccion: true },
        stock: { etiqueta: 'Stock propio', tipo: 'entero', invalido: 'Escribe un número entero' },
        tara: { etiqueta: 'Tara kg (opcional)', tipo: 'decimal', invalido: SIN_NUMERO },
      },
      guardar: ({ nombre, deposito, codigo, stock, tara }) => {
        const envases = obtenerEnvases()
        // Where leerDinero gives nothing, deposit and stock become 0. The tare gets no such
        // fallback: it is optional, and 0 would claim a weight.
        const datos = {
          nombre,
          codigo,
          deposito: leerDinero(deposito) ?? 0,
          stockPropio: leerDinero(stock) ?? 0,
          taraKg: leerDinero(tara),
        }
        // What was typed is spread last and so wins, while fields without an input, such as
        // idUuid, come from the old record or from nuevo().
        return envases.guardar({ ...(envase ?? envases.nuevo()), ...datos }, envase)
      },
    },
  )

interface PropsDialogo {
  envase?: Envase
  /**
   * Without an argument, nothing was saved.
   */
  cerrar: (guardado?: Envase) => void
}

/** A new kind of container, or one that is put right. */
export const DialogoEnvase = observer(({ envase, cerrar }: PropsDialogo) => {
  const de = useControlador('FormularioEnvase', () => nuevoFormulario(envase))
  return (
    <DialogoFormulario
      de={de}
      titulo={envase ? 'Editar envase' : 'Nuevo envase'}
      icono="propane_tank_outlined"
      porPasos
      cerrar={cerrar}
    >
      <Campos de={de} nombres={['nombre', 'deposito', 'codigo', 'stock', 'tara']} />
    </DialogoFormulario>
  )
})
