/*
 * Builds the dialog in which a recurring charge is agreed on for one subgroup of a customer. The
 * component draws what the form object holds and writes every change back to it; the form checks
 * the input, stores the charge, and at once charges whatever is due. Preview and check both count
 * the first charge with `primerCargo` from `desdeHoy` of the start, so the date on screen is the
 * one that is checked. Whether VAT goes on top is read once for the preview and again on saving.
 */
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { inicioDelDia, isoUtc } from '#data/database/tiempo'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Desplegable } from '#ui/fields/Desplegable'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { DIAS_SEMANA } from '#ui/text/diasSemana'
import { fechaDiaMesAnio, fechaIso, formatearDinero } from '#ui/text/formato'
import { useLeido } from '#ui/useLeido'
import { leerCargoCapturado } from '../tape/leerCargo'
import { ivaDe } from '../tape/RenglonCinta'
import { cobrarYAvisar } from './cobrarCadaDia'
import { primerCargo } from './fechasCargo'
import {
  type CargoAuto,
  desdeHoy,
  hoySeguro,
  llevaIvaEncima,
  obtenerCargosAuto,
  proximoCargo,
} from './ListaCargosAuto'

/**
 * `captura` stays the raw text until it is checked and saved. Both days are kept whatever the
 * frequency is, so switching between monthly and weekly loses neither. No `fin` means that the
 * charge has no end.
 */
interface Datos {
  captura: string
  frecuencia: CargoAuto['frecuencia']
  diaMes: number
  diaSemana: number
  inicio: Date
  fin: Date | undefined
}

interface PropsDialogo {
  cliente: Cliente
  grupo: string
  cerrar: (hecho?: true) => void
}

const SIN_COBROS = 'Con esa fecha fin no habría ningún cobro'

function nuevoFormularioCargo(cliente: Cliente, grupo: string) {
  // The start of the day, since dates are compared with `<` and `>` further down and a time of day
  // would upset that.
  const hoy = inicioDelDia(new Date())
  // `getDay()` gives 0 for Sunday, which `|| 7` turns into 7, so the week runs from 1, Monday, to
  // 7. Opened on Saturday, January 31, 2026, the form proposes day 31 and weekday 6.
  const inicial: Datos = {
    captura: '',
    frecuencia: 'MENSUAL',
    diaMes: hoy.getDate(),
    diaSemana: hoy.getDay() || 7,
    inicio: hoy,
    fin: undefined,
  }
  return new Formulario<Datos, true>(inicial, {
    revisar({ captura, inicio, fin, ...ritmo }) {
      // Text that cannot be read counts as 0 here, so it is refused together with amounts of zero
      // or less.
      if (!((leerCargoCapturado(captura)?.monto ?? 0) > 0))
        return { campo: 'captura', mensaje: 'Escribe monto y concepto, ej. 300 renta' }
      if (fin && fin < inicio) return { campo: 'fin', mensaje: 'La fecha fin no puede ser antes del inicio' }
      // An end after the start may still come before the first charge: day 31, from February 1 to
      // 27, would first be charged on February 28. A first charge on the end day itself is fine.
      return fin && primerCargo(ritmo, desdeHoy(fechaIso(inicio))) > fin
        ? { campo: 'fin', mensaje: SIN_COBROS }
        : undefined
    },
    async guardar({ captura, inicio, fin, ...ritmo }, idUuid) {
      // The `!` rests on `revisar` having refused text that cannot be read.
      const { monto, concepto, texto } = leerCargoCapturado(captura)!
      // `ritmo` brings the frequency and both days. VAT is asked for anew, as the preview may not
      // have its answer yet.
      const cargo = await obtenerCargosAuto().guardar({
        ...ritmo,
        idUuid,
        cliente: cliente.idUuid,
        grupo,
        monto,
        concepto,
        captura: texto,
        conIva: await llevaIvaEncima({ cliente: cliente.idUuid, grupo }),
        ivaDesde: isoUtc(),
        // What is over was never agreed to: the first one is counted from today.
        inicio: fechaIso(desdeHoy(fechaIso(inicio))),
        fin: fechaIso(fin),
        saltados: '',
        cancelado: false,
        pausado: false,
        creo: nombreUsuario(),
      })
      // A charge due today is entered now; otherwise it would wait until `cobrarCadaDia` runs
      // again.
      await cobrarYAvisar()
      const proximo = cargo && (await proximoCargo(cargo))
      avisarHecho(
        `Cargo automático creado${proximo ? `. Próximo: ${fechaDiaMesAnio(proximo)}` : ''}`,
        'Cargos automáticos',
      )
      return true
    },
    alFallar: 'No se pudo crear el cargo automático',
  })
}

const DialogoCargo = observer(({ cliente, grupo, cerrar }: PropsDialogo) => {
  const de = useControlador('FormularioCargoAuto', () => nuevoFormularioCargo(cliente, grupo))
  const { frecuencia, inicio, fin, captura } = de.datos
  const leido = leerCargoCapturado(captura)
  // Undefined until the answer is there; customer and subgroup together tell which answer is
  // meant.
  const conIva = useLeido(() => llevaIvaEncima({ cliente: cliente.idUuid, grupo }), {
    de: `${cliente.idUuid} ${grupo}`,
    falta: ['Cargos automáticos', 'Falta saber si lleva IVA'],
  })
  // No amount is shown before both the text and the VAT answer are known. Without VAT, 300 stays
  // 300; with it, `ivaDe(300)` is added.
  const importe = leido && conIva !== undefined && leido.monto + (conIva ? ivaDe(leido.monto) : 0)
  const primero = primerCargo(de.datos, desdeHoy(fechaIso(inicio)))
  // A start moved past the end clears the end, as `revisar` would refuse that pair. The same day
  // for both is kept.
  const empezar = (dia: Date) => {
    de.cambiar('inicio', dia)
    if (fin && fin < dia) de.cambiar('fin', undefined)
  }
  const sinCobros = fin !== undefined && primero > fin
  // What is due by today is entered on saving, so no date is named for it.
  const cuando =
    primero <= hoySeguro()
      ? 'El primer cargo se agrega hoy a la Cinta'
      : `Primer cargo: ${fechaDiaMesAnio(primero)}`
  // The lack of any charge is worked out on each drawing and goes before the form's own complaint
  // about the end date. An emptied start is ignored, since the form needs one, while an emptied
  // end is taken.
  return (
    <DialogoFormulario
      de={de}
      titulo="Cargo automático"
      subtitulo={`Subgrupo: ${grupo}`}
      icono="event_repeat_outlined"
      cerrar={cerrar}
    >
      <Campo
        de={de}
        campo="captura"
        etiqueta="Monto y concepto"
        pista="300 renta"
        ayuda={
          leido && importe && `${formatearDinero(importe)} ${leido.concepto}${conIva ? ' · con IVA' : ''}`
        }
        requerido
        autoFocus
      />
      <SelectorSegmentos
        etiqueta="Cada cuánto"
        valor={frecuencia}
        opciones={[
          { valor: 'MENSUAL', etiqueta: 'Mensual' },
          { valor: 'SEMANAL', etiqueta: 'Semanal' },
        ]}
        alCambiar={nueva => de.cambiar('frecuencia', nueva)}
      />
      {frecuencia === 'MENSUAL' ? (
        <Desplegable
          etiqueta="Día del mes"
          ayuda="Si el mes es más corto, se cobra el último día"
          valor={de.datos.diaMes}
          opciones={Array.from({ length: 31 }, (_, i) => ({ valor: i + 1, etiqueta: `Día ${i + 1}` }))}
          alCambiar={dia => de.cambiar('diaMes', dia)}
        />
      ) : (
        <Desplegable
          etiqueta="Día de la semana"
          valor={de.datos.diaSemana}
          opciones={DIAS_SEMANA.map((etiqueta, i) => ({ valor: i + 1, etiqueta }))}
          alCambiar={dia => de.cambiar('diaSemana', dia)}
        />
      )}
      <CampoFecha etiqueta="Empieza" valor={inicio} alCambiar={dia => dia && empezar(dia)} />
      <CampoFecha
        etiqueta="Hasta una fecha"
        valor={fin}
        propuesta={inicio}
        desde={inicio}
        opcional
        error={sinCobros ? SIN_COBROS : de.falla?.campo === 'fin' ? de.falla.mensaje : undefined}
        alCambiar={dia => de.cambiar('fin', dia)}
      />
      {!sinCobros && (
        <small>
          {cuando}
          {!fin && ' · Sin fin: hasta que lo canceles'}
        </small>
      )}
    </DialogoFormulario>
  )
})

export const crearCargoAuto = (cliente: Cliente, grupo: string): Promise<true | undefined> =>
  abrirDialogo<true>(cerrar => <DialogoCargo cliente={cliente} grupo={grupo} cerrar={cerrar} />, 'cargo-auto')
