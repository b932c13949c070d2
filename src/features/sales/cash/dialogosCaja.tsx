/*
 * Holds the forms for handing cash over and for paying an expense out of the drawer, and the
 * preview that is confirmed before a cut. The two forms keep what is typed as text, check it field
 * by field, ask about doubtful amounts, and only then record through ServicioCaja. An ErrorCaja
 * from there comes back as a mark on the amount. All figures shown are taken from the same
 * service, for one person or, without quien, for the whole till. The cut dialog records nothing
 * itself: it only reports the confirmation to its caller.
 */
import { observer } from 'mobx-react-lite'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { type DeQuien, nombreDePersona } from '#business/drawer/PersonaCaja'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { BotonTodo } from '#ui/fields/BotonTodo'
import { Desplegable } from '#ui/fields/Desplegable'
import { enfocarCampo } from '#ui/fields/enfocarSiguiente'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { renglonesCaja, renglonesEntrega } from './renglonesCaja'
import { reservaPorEntregar } from './resumirCaja'
import { ErrorCaja, GASTO_SIN_MONTO } from './ServicioCaja'
import { TablaRenglones } from './TablaRenglones'

const columna = { display: 'grid', gap: 12 }

/**
 * Amounts stay text until saving, so that one that can't be read is still there to be marked at
 * its field.
 */
interface TextosEntrega {
  monto: string
  reserva: string
  detalleReserva: string
  observaciones: string
}

/** What isn't as it should be is told at the field; anything else is a failure. */
async function oFalla<D extends object>(
  formulario: Formulario<D, true>,
  campo: keyof D & string,
  accion: () => Promise<void>,
): Promise<true | undefined> {
  // The action has to be awaited inside the try: returned as a bare promise, its rejection would
  // get past the catch. True stands for recorded; undefined means that a field was marked and
  // nothing counts as saved.
  try {
    await accion()
    return true
  } catch (error) {
    if (!(error instanceof ErrorCaja)) throw error
    formulario.marcar({ campo, mensaje: error.message })
    return undefined
  }
}

/** He may have typed too much: what can't be taken for granted is said, and the first answer is the harmless one. */
const acepta = async (titulo: string, suma: number, pendiente: number, deDonde: string): Promise<boolean> =>
  (await elegirOpcion(titulo, [
    {
      valor: false,
      etiqueta: 'Corregir el monto',
      detalle: `Por lo anotado hay ${formatearDinero(pendiente)} por entregar`,
      icono: 'edit_outlined',
    },
    {
      valor: true,
      etiqueta: `Registrar ${formatearDinero(suma)}`,
      detalle: deDonde,
      icono: 'payments_outlined',
    },
  ])) === true

/**
 * Where more is handed over than was to be: out of the reserve, or, before the first cut, money of days before the first sale here.
 */
async function preguntarDeMas(
  { montoEntregado, montoReserva }: { montoEntregado: number; montoReserva: number },
  quien: DeQuien | undefined,
): Promise<{ conReserva?: boolean; deAntes?: boolean }> {
  // The sum counts what is handed over together with what stays in reserve, because both come out
  // of the pending money. An empty result means that there was nothing to ask; a refusal is passed
  // on as false.
  const caja = buscar('ServicioCaja')
  const resumen = caja.resumen(new Date(), quien)
  const suma = montoEntregado + montoReserva
  const pendiente = Math.max(0, resumen.pendiente)
  // The 0.009 keeps rounding in floating-point sums, less than a cent, from raising a question.
  // With 500 pending, 500.00 passes silently and 500.01 doesn't. Where nothing was taken in and
  // nothing was there before, no question is asked either.
  if ((resumen.cobrado < 0.01 && resumen.anterior < 0.01) || suma <= pendiente + 0.009) return {}
  const deReserva = suma - pendiente
  // Handing over 700 with 500 pending leaves 200 to explain. If the reserve holds 300, it covers
  // them and the question is about the reserve; if it holds 100, the code goes on to the next
  // case. Whoever sets a new reserve in the same entry isn't asked about the old one.
  if (!montoReserva && deReserva <= reservaPorEntregar(resumen) + 0.009) {
    const deDonde = `${formatearDinero(deReserva)} salen de la reserva`
    return { conReserva: await acepta('Entregas dinero de la reserva', suma, pendiente, deDonde) }
  }
  // Once sinLibros is false, money that nobody noted is no longer offered as an explanation, and
  // the entry goes on without a flag.
  if (!caja.sinLibros) return {}
  const deDonde = 'También había dinero que no estaba anotado'
  return { deAntes: await acepta('Entregas más de lo cobrado', suma, resumen.pendiente, deDonde) }
}

export function nuevaEntrega(quien?: DeQuien) {
  // The form starts with everything that is pending: 1250.5 becomes "1250.50", and a pending
  // amount of zero or below becomes "0".
  const { pendiente } = buscar('ServicioCaja').resumen(new Date(), quien)
  const inicial = {
    monto: pendiente > 0 ? pendiente.toFixed(2) : '0',
    reserva: '0',
    detalleReserva: '',
    observaciones: '',
  }
  const formulario: Formulario<TextosEntrega, true> = new Formulario<TextosEntrega, true>(inicial, {
    // Read as nothing, it would be missing from the drawer.
    revisar: datos => {
      // The first field that fails ends the check, so monto is reported before reserva when both
      // are wrong.
      for (const campo of ['monto', 'reserva'] as const) {
        const mensaje = fallaDeNumero(datos[campo])
        if (mensaje) return { campo, mensaje }
      }
    },
    alFallar: 'No se pudo registrar la entrega.',
    guardar: async (datos, uuid) => {
      // The texts have passed revisar by now; the 0 stands in for one that passed but yields no
      // number.
      const entrega = {
        uuid,
        montoEntregado: leerDinero(datos.monto) ?? 0,
        montoReserva: leerDinero(datos.reserva) ?? 0,
        detalleReserva: datos.detalleReserva.trim(),
        observaciones: datos.observaciones.trim(),
      }
      // The question has to be answered before anything is recorded, since its flags are part of
      // the entry that registrarEntrega gets.
      const deMas = await preguntarDeMas(entrega, quien)
      return oFalla(formulario, 'monto', () =>
        buscar('ServicioCaja').registrarEntrega({ ...entrega, ...deMas }, quien),
      )
    },
  })
  return formulario
}

/**
 * Called with true only after a save or a confirmation. Closing without it means that nothing was
 * done, and the callers then stop without a word of success.
 */
interface PropsDialogo {
  cerrar: (hecho?: true) => void
}

/** Cash is handed over; a part may stay for expenses. */
export const DialogoEntrega = observer(({ quien, cerrar }: PropsDialogo & { quien?: DeQuien }) => {
  const de = useControlador('FormularioEntrega', () => nuevaEntrega(quien))
  // resumen is called detached from its service, so it must not depend on the caller's this.
  const { cortes, resumen } = buscar('ServicioCaja')
  const caja = resumen(new Date(), quien)
  const hay = Math.max(0, caja.pendiente)
  const enReserva = reservaPorEntregar(caja)
  // What can be handed over once the reserve is set aside, never below zero: with 500 pending and
  // 80 in reserve, "420.00". It has two decimals like the form's first amount, because the two are
  // compared as text.
  const todo = (reserva = de.datos.reserva) => Math.max(0, hay - (leerDinero(reserva) ?? 0)).toFixed(2)
  const reservar = (reserva: string) => {
    // Unless somebody typed another amount, what stays isn't handed over, too.
    if (de.datos.monto === todo()) de.cambiar('monto', todo(reserva))
    de.cambiar('reserva', reserva)
  }
  return (
    <DialogoFormulario
      de={de}
      titulo="Entregar dinero"
      subtitulo={`Puedes entregar hasta ${formatearDinero(hay)} en efectivo${
        enReserva ? `, y ${formatearDinero(enReserva)} de la reserva` : ''
      }`}
      icono="payments_outlined"
      ancho={480}
      etiqueta="Registrar"
      cerrar={cerrar}
    >
      <TablaRenglones renglones={renglonesEntrega(caja, cortes.length > 0)} />
      <Campo
        de={de}
        campo="monto"
        etiqueta="Monto a entregar"
        tipo="dinero"
        autoFocus
        // Where nothing else is left, all of it is the reserve.
        final={<BotonTodo alPresionar={() => de.cambiar('monto', hay > 0 ? todo() : enReserva.toFixed(2))} />}
      />
      <Campo
        de={de}
        campo="reserva"
        alCambiar={reservar}
        etiqueta="Monto en reserva (gastos / chofer)"
        tipo="dinero"
        ayuda="Dinero que se queda disponible para gastos"
      />
      <Campo
        de={de}
        campo="detalleReserva"
        etiqueta="Detalle de la reserva"
        pista="Ej. gasolina, peajes, fondo chofer…"
      />
      <Campo de={de} campo="observaciones" etiqueta="Observaciones" lineas={2} />
    </DialogoFormulario>
  )
})

/**
 * An empty categoria means that none has been chosen yet, which revisar refuses; concepto may stay
 * empty.
 */
interface TextosGasto {
  monto: string
  categoria: string
  concepto: string
}

export function nuevoGasto() {
  const caja = buscar('ServicioCaja')
  // Not awaited, so the form opens without waiting for the categories.
  void caja.leerCategorias()
  // None is chosen: in a hurry everything would be a porter's fee.
  const inicial = { monto: '', categoria: '', concepto: '' }
  const formulario: Formulario<TextosGasto, true> = new Formulario<TextosGasto, true>(inicial, {
    revisar: ({ monto, categoria }) => {
      // An unreadable amount gets its own message first; one that reads as 0 or as nothing gets
      // GASTO_SIN_MONTO.
      const mensaje = fallaDeNumero(monto) ?? (leerDinero(monto) ? undefined : GASTO_SIN_MONTO)
      if (mensaje) return { campo: 'monto', mensaje }
      return categoria ? undefined : { campo: 'categoria', mensaje: 'Elige una categoría de gasto' }
    },
    alFallar: 'No se pudo registrar el gasto.',
    guardar: async ({ monto: texto, ...gasto }, uuid) => {
      const monto = leerDinero(texto) ?? 0
      // Asked before recording: if the answer is no, the amount is marked and no expense is
      // written.
      if (!(await alcanzaLaCaja(monto, 'El gasto'))) {
        formulario.marcar({ campo: 'monto', mensaje: 'Corrige el monto' })
        return undefined
      }
      return oFalla(formulario, 'monto', () => caja.registrarGasto({ ...gasto, monto, uuid }))
    },
  })
  return formulario
}

/** Whoever goes on from his choice by Tab is there already: one field further Enter would call the expense off. */
const yaEsta = (evento: Event) => {
  // Preventing the default keeps the focus where it is; Shift+Tab still goes back.
  const { key, shiftKey } = evento as KeyboardEvent
  if (key === 'Tab' && !shiftKey) evento.preventDefault()
}

/** Ice, bags, a driver: small money out of the drawer. */
export const DialogoGasto = observer(({ cerrar }: PropsDialogo) => {
  const de = useControlador('FormularioGasto', nuevoGasto)
  const { marco, guardar } = useFormulario(de, { alGuardar: cerrar })
  return (
    <MarcoDialogo
      titulo="Gasto de caja"
      icono="money_off"
      ancho={440}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
    >
      <div ref={marco} style={columna}>
        <Campo de={de} campo="monto" etiqueta="Monto" tipo="dinero" requerido autoFocus />
        <MarcoDeCampo de={de} campo="categoria">
          {campo => (
            <Desplegable
              {...campo}
              requerido
              etiqueta="Categoría"
              alCambiar={categoria => {
                campo.alCambiar(categoria)
                // After the list has closed: from here Enter saves.
                setTimeout(() => {
                  enfocarCampo(marco.current, 'concepto')
                  // Must follow enfocarCampo, as the listener goes to whatever has the focus then.
                  // It hears one key only: if that is a letter, a later Tab moves on as usual.
                  document.activeElement?.addEventListener('keydown', yaEsta, { once: true })
                })
              }}
              opciones={buscar('ServicioCaja').categorias.map(valor => ({ valor, etiqueta: valor }))}
            />
          )}
        </MarcoDeCampo>
        <Campo de={de} campo="concepto" etiqueta="Concepto (opcional)" />
        <small>
          Lo que pagas por mercancía va en su ingreso o en Deudas: aquí se restaría dos veces de tu ganancia.
        </small>
      </div>
    </MarcoDialogo>
  )
})

/**
 * Keeps the dialog short: of 11 people, 8 are listed and the last line says "… y 3 más".
 */
const VISIBLES = 8

/** Shows what will be in the cut before it is made for good. */
export const DialogoCorte = observer(({ cerrar }: PropsDialogo) => {
  // The figures are a preview as of this render. Confirming hands back only true, and
  // realizarCorte then has the service make the cut without taking any amounts from here.
  const ahora = new Date()
  const caja = buscar('ServicioCaja')
  const { total, personas } = caja.cuentas(ahora)
  return (
    <MarcoDialogo
      titulo="Realizar corte"
      icono="point_of_sale"
      ancho={480}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Confirmar corte', alPresionar: () => cerrar(true) }}
    >
      <div style={columna}>
        <span>
          Se registrará un corte inmutable de la caja del equipo (no se puede reabrir ni editar). Las ventas
          pueden continuar.
        </span>
        <TablaRenglones renglones={renglonesCaja(total)} />
        <small>{contar(total.documentos, ['documento', 'documentos'])}</small>
        {personas.length > 1 && (
          <>
            <strong>Por usuario</strong>
            <TablaRenglones
              renglones={personas.slice(0, VISIBLES).map(uno => ({
                etiqueta: `${nombreDePersona(uno)} (pend. ${formatearDinero(uno.pendiente)})`,
                monto: uno.cobrado,
              }))}
            />
            {personas.length > VISIBLES && <small>… y {personas.length - VISIBLES} más</small>}
          </>
        )}
      </div>
    </MarcoDialogo>
  )
})
