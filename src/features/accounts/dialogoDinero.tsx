import { compareStructural } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { type DineroMovido, FUENTES, type Fuente } from '#business/drawer/DineroMovido'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { useControlador } from '#nav/routes/pagina'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { BotonTodo } from '#ui/fields/BotonTodo'
import { Desplegable } from '#ui/fields/Desplegable'
import { MarcoCampo } from '#ui/fields/MarcoCampo'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { TiraAdjuntos } from '#ui/files/TiraAdjuntos'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { comprobantesDe } from './comprobantes'

const METODOS = [
  { valor: 'EFECTIVO', etiqueta: 'Efectivo' },
  { valor: 'TRANSFERENCIA', etiqueta: 'Transferencia' },
  { valor: 'TARJETA', etiqueta: 'Tarjeta' },
  { valor: 'OTRO', etiqueta: 'Otro' },
]

/** What was paid, with the subgroup that it belongs to; none for the usual one. */
export interface DineroAnotado extends DineroMovido {
  readonly grupo: string
}

interface OpcionesDinero {
  titulo: string
  subtitulo: string
  /** The word of the main button. */
  etiqueta: string
  /** Whether the drawer, the bank or a pocket gives the money or gets it; nothing where it changes no hands. */
  mueve?: 'sale' | 'entra'
  /** Subgroups that it may be noted in. */
  grupos?: { etiqueta: string; general: string; nombres: readonly string[]; elegido: string }
  inicial?: number
  nota?: string
  /** No more than that, and why. */
  tope?: () => { monto: number; mensaje: string }
  /** What else there is to know of it. */
  ayuda?: string
  /** A photo or a file of the receipt may be kept with it. */
  conComprobante?: true
  /** Whether it was saved, though nobody heard of it: pressed again it is the same movement. */
  yaGuardado: (uuid: string) => Promise<boolean>
  /** False when somebody's consent was missing. */
  guardar: (dinero: DineroAnotado) => Promise<boolean>
}

interface Datos {
  monto: string
  metodo: string
  fuente: Fuente
  nota: string
  grupo: string
}

/** In whole cents: less than half of one is nothing. */
const importeDe = (escrito: string) => redondear2(leerDinero(escrito) ?? 0)

const nombreFuente = (fuente: Fuente) => FUENTES.find(({ valor }) => valor === fuente)!.etiqueta

/** It was saved before anybody learnt of it: what was changed since is in no account. */
async function avisarSinCambio({ mueve }: OpcionesDinero, guardado: DineroAnotado, escrito: DineroAnotado) {
  if (compareStructural(guardado, escrito)) return
  const como = [formatearDinero(guardado.monto), mueve && nombreFuente(guardado.fuente)].filter(Boolean)
  await avisoAdvertencia(
    `Ya se había registrado como estaba antes del cambio: ${como.join(', ')}. Si no es lo correcto, anúlalo en su cuenta y regístralo otra vez.`,
    { titulo: 'Ya estaba guardado' },
  )
}

export function nuevoFormularioDinero(de: OpcionesDinero, uuid: string) {
  const inicial: Datos = {
    monto: de.inicial ? de.inicial.toFixed(2) : '',
    metodo: 'EFECTIVO',
    fuente: 'CAJA',
    nota: de.nota ?? '',
    grupo: de.grupos?.elegido ?? '',
  }
  /** What was last tried to be saved. */
  let enviado: DineroAnotado | undefined
  const f = new Formulario<Datos, true>(inicial, {
    revisar: ({ monto }) =>
      importeDe(monto) > 0 ? undefined : { campo: 'monto', mensaje: 'Escribe un monto mayor a 0' },
    async guardar({ monto, ...datos }) {
      const importe = importeDe(monto)
      const dinero = { ...datos, monto: importe, uuid }
      if (await de.yaGuardado(uuid)) {
        await avisarSinCambio(de, enviado ?? dinero, dinero)
        return true
      }
      const tope = de.tope?.()
      if (tope && importe > tope.monto + 0.005) {
        f.marcar({ campo: 'monto', mensaje: tope.mensaje })
        return undefined
      }
      const deCaja = de.mueve === 'sale' && datos.fuente === 'CAJA'
      if (deCaja && !(await alcanzaLaCaja(importe, 'El monto'))) return undefined
      enviado = dinero
      return (await de.guardar(dinero)) || undefined
    },
    conMas: () => comprobantesDe(uuid).todos.length > 0,
    alFallar: 'No se pudo registrar. Lo que escribiste sigue aquí.',
  })
  return f
}

const Dialogo = observer(({ cerrar, ...de }: OpcionesDinero & { cerrar: (hecho?: true) => void }) => {
  // Papers are added to it before it is saved.
  const [uuid] = useState(nuevoUuid)
  const [comprobantes] = useState(() => comprobantesDe(uuid))
  const formulario = useControlador('FormularioDinero', () => nuevoFormularioDinero(de, uuid))
  const terminar = async (hecho?: true) => {
    if (!hecho && comprobantes.todos.length && !(await de.yaGuardado(uuid))) await comprobantes.vaciar()
    cerrar(hecho)
  }
  const { metodo, fuente } = formulario.datos
  // Whoever has said by hand where the money is knows better.
  const [aMano, setAMano] = useState(false)
  const elegirMetodo = (nuevo: string) => {
    if (!aMano) formulario.cambiar('fuente', nuevo === 'EFECTIVO' ? 'CAJA' : 'BANCO')
    formulario.cambiar('metodo', nuevo)
  }
  const tope = de.tope?.()
  const origen = de.mueve === 'sale' ? 'Salió de' : 'Va a'
  const enCaja = `${de.mueve === 'sale' ? 'Se descuenta de' : 'Se suma a'} tu «A entregar» en el corte de caja.`
  return (
    <DialogoFormulario
      de={formulario}
      titulo={de.titulo}
      subtitulo={de.subtitulo}
      icono="payments_outlined"
      etiqueta={de.etiqueta}
      cerrar={terminar}
    >
      <Campo
        de={formulario}
        campo="monto"
        etiqueta="Monto"
        tipo="dinero"
        requerido
        autoFocus
        final={tope && <BotonTodo alPresionar={() => formulario.cambiar('monto', tope.monto.toFixed(2))} />}
      />
      {de.mueve && (
        <>
          <Desplegable etiqueta="Método" valor={metodo} opciones={METODOS} alCambiar={elegirMetodo} />
          <SelectorSegmentos
            etiqueta={origen}
            valor={fuente}
            opciones={FUENTES}
            alCambiar={nueva => {
              setAMano(true)
              formulario.cambiar('fuente', nueva)
            }}
          />
          <small>
            {`${origen} ${nombreFuente(fuente).toLowerCase()}. `}
            {fuente === 'CAJA' ? enCaja : 'Tu «A entregar» no cambia.'}
          </small>
        </>
      )}
      {de.grupos && de.grupos.nombres.length > 0 && (
        <Desplegable
          etiqueta={de.grupos.etiqueta}
          valor={formulario.datos.grupo}
          opciones={[
            { valor: '', etiqueta: de.grupos.general },
            ...de.grupos.nombres.map(valor => ({ valor, etiqueta: valor })),
          ]}
          alCambiar={grupo => formulario.cambiar('grupo', grupo)}
        />
      )}
      <Campo de={formulario} campo="nota" etiqueta="Nota (opcional)" maximo={120} />
      {de.ayuda && <small>{de.ayuda}</small>}
      {de.conComprobante && (
        <MarcoCampo id={`comprobante-${uuid}`} etiqueta="Comprobante (opcional)">
          <div id={`comprobante-${uuid}`}>
            <TiraAdjuntos de={comprobantes} />
          </div>
        </MarcoCampo>
      )}
    </DialogoFormulario>
  )
})

/** Money that is paid, put aside or taken back: how much, how, and what the drawer has to do with it. */
export const pedirDinero = (opciones: OpcionesDinero): Promise<true | undefined> =>
  abrirDialogo<true>(cerrar => <Dialogo {...opciones} cerrar={cerrar} />, 'dinero')
