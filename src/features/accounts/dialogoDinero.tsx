import { observer } from 'mobx-react-lite'
import { type DineroMovido, FUENTES, type Fuente } from '#business/drawer/DineroMovido'
import { useControlador } from '#nav/routes/pagina'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'

const METODOS = [
  { valor: 'EFECTIVO', etiqueta: 'Efectivo' },
  { valor: 'TRANSFERENCIA', etiqueta: 'Transferencia' },
  { valor: 'TARJETA', etiqueta: 'Tarjeta' },
  { valor: 'OTRO', etiqueta: 'Otro' },
]

interface OpcionesDinero {
  titulo: string
  subtitulo: string
  /** The word of the main button. */
  etiqueta: string
  /** "Salió de" or "Va a". */
  etiquetaFuente: string
  /** What the drawer does with it. */
  enCaja: string
  /** No more than that, and why. */
  tope?: () => { monto: number; mensaje: string }
  /** False when somebody's consent was missing. */
  guardar: (dinero: DineroMovido) => Promise<boolean>
}

interface Datos {
  monto: string
  metodo: string
  fuente: Fuente
  nota: string
}

const Dialogo = observer(({ cerrar, ...de }: OpcionesDinero & { cerrar: (hecho?: true) => void }) => {
  const formulario = useControlador(
    'FormularioDinero',
    () =>
      new Formulario<Datos, true>(
        { monto: '', metodo: 'EFECTIVO', fuente: 'CAJA', nota: '' },
        {
          revisar({ monto }) {
            const importe = leerDinero(monto) ?? 0
            const tope = de.tope?.()
            if (importe <= 0) return { campo: 'monto', mensaje: 'Escribe un monto mayor a 0' }
            if (tope && importe > tope.monto + 0.005) return { campo: 'monto', mensaje: tope.mensaje }
            return undefined
          },
          guardar: async ({ monto, ...datos }, uuid) =>
            (await de.guardar({ ...datos, monto: leerDinero(monto)!, uuid })) || undefined,
          alFallar: 'No se pudo registrar. Lo que escribiste sigue aquí.',
        },
      ),
  )
  const { metodo, fuente } = formulario.datos
  const elegirMetodo = (nuevo: string) => {
    // Whoever has said by hand where the money is knows better.
    if (fuente === (metodo === 'EFECTIVO' ? 'CAJA' : 'BANCO'))
      formulario.cambiar('fuente', nuevo === 'EFECTIVO' ? 'CAJA' : 'BANCO')
    formulario.cambiar('metodo', nuevo)
  }
  const tope = de.tope?.()
  return (
    <DialogoFormulario
      de={formulario}
      titulo={de.titulo}
      subtitulo={de.subtitulo}
      icono="payments_outlined"
      etiqueta={de.etiqueta}
      cerrar={cerrar}
    >
      <Campo
        de={formulario}
        campo="monto"
        etiqueta="Monto"
        tipo="dinero"
        requerido
        autoFocus
        final={
          tope && (
            <Boton
              variante="texto"
              etiqueta="Todo"
              alPresionar={() => formulario.cambiar('monto', tope.monto.toFixed(2))}
            />
          )
        }
      />
      <Desplegable etiqueta="Método" valor={metodo} opciones={METODOS} alCambiar={elegirMetodo} />
      <SelectorSegmentos
        etiqueta={de.etiquetaFuente}
        valor={fuente}
        opciones={FUENTES}
        alCambiar={nueva => formulario.cambiar('fuente', nueva)}
      />
      <small>
        {`${de.etiquetaFuente} ${FUENTES.find(({ valor }) => valor === fuente)!.etiqueta.toLowerCase()}. `}
        {fuente === 'CAJA' ? de.enCaja : 'Tu «A entregar» no cambia.'}
      </small>
      <Campo de={formulario} campo="nota" etiqueta="Nota (opcional)" maximo={120} />
    </DialogoFormulario>
  )
})

/** Money that is paid, put aside or taken back: how much, how, and what the drawer has to do with it. */
export const pedirDinero = (opciones: OpcionesDinero): Promise<true | undefined> =>
  abrirDialogo<true>(cerrar => <Dialogo {...opciones} cerrar={cerrar} />, 'dinero')
