/*
 * Lets the office go through the day sheets of all vehicles by date. The address holds the choice,
 * either a sheet or a vehicle without one; `ver` writes it and the next drawing reads it back.
 * Without a choice there is a list with a row for each sheet and each missing one. With a choice
 * the sheet takes its place, or else a panel from which today's can be opened, and a newly opened
 * sheet goes back through `ver`. The date field is shared by both views.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { tienePermiso } from '#nav/access/permisos'
import { useEntrada } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { FilaLista } from '#ui/lists/FilaLista'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { diaLocal } from '../diaLocal'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { type HojaDia, hojaAbierta, obtenerListaHojasDia } from '../ListaHojasDia'
import { obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { cifraCorta } from '../recorrido'
import { recorridoUnidad } from '../recorridoUnidad'
import { SeccionUnidad } from '../SeccionUnidad'
import { useDia } from '../useDia'
import { Volver } from '../Volver'
import { FormularioHoja } from './FormularioHoja'
import { HojaUnidad } from './HojaUnidad'
import { tomarUnidad } from './tomarUnidad'

/**
 * `alAbrir` gets the new sheet, so that the caller can go on to it.
 */
interface PropsSinHoja {
  unidad: Unidad
  dia: string
  alAbrir: (hoja: HojaDia) => void
}

/** The office may open it for the driver, today. */
const SinHoja = observer(({ unidad, dia, alAbrir }: PropsSinHoja) => {
  // Who had the vehicle on that day, or empty for nobody.
  const chofer = obtenerListaAsignaciones().delDia(dia).get(unidad.idUuid) ?? ''
  // Three cases that exclude each other: another day only says that there is no sheet, today
  // without a driver offers the vehicle to oneself, and today with a driver shows the form. A
  // sheet for a past day can thus not be opened here.
  return (
    <SeccionUnidad unidad={unidad}>
      {dia !== diaLocal() && <span>Sin hoja ese día.</span>}
      {dia === diaLocal() && !chofer && (
        <>
          <span>
            Nadie la tiene hoy. Úsala tú
            {tienePermiso('acc.flota.asignar') && ', o asígnale un chofer en Asignaciones'}.
          </span>
          <Boton variante="tonal" etiqueta="Usar" alPresionar={() => tomarUnidad(unidad.idUuid)} />
        </>
      )}
      {dia === diaLocal() && chofer && (
        <>
          <span>
            {obtenerListaUsuarios().esMio(chofer)
              ? 'Abre la hoja para iniciar la ruta del día.'
              : `${obtenerListaUsuarios().nombreDe(chofer)} aún no abre la hoja. Puedes abrirla desde aquí.`}
          </span>
          <FormularioHoja key={unidad.idUuid} unidad={unidad} chofer={chofer} alAbrir={alAbrir} />
        </>
      )}
    </SeccionUnidad>
  )
})

/** One for each driver that a vehicle had, and for who has it now without a sheet. */
function filasDe(dia: string) {
  // Read once for the whole day and then divided among the vehicles.
  const delDia = obtenerListaHojasDia().delDia(dia)
  const choferes = obtenerListaAsignaciones().delDia(dia)
  // Goes by vehicles, not by sheets, so that one without any sheet still gets its row. Only active
  // vehicles are listed, even when another had a sheet that day.
  return obtenerListaUnidades().activos.flatMap(({ idUuid, nombre, placas, consumo }) => {
    const suyas = delDia.filter(otra => otra.unidad === idUuid)
    const chofer = choferes.get(idUuid) ?? ''
    // A vehicle without sheets gets one row without a sheet on any day. Today it also gets one if
    // the present driver has none: when A opened a sheet in the morning and B has the vehicle now,
    // there are two rows, A's sheet and B's missing one. On a past day A's row alone remains.
    const falta =
      !suyas.length || (dia === diaLocal() && chofer && !suyas.some(otra => otra.chofer === chofer))
    const comun = { idUuid, nombre, placas }
    // Distance and fuel are counted for one driver at a time, so two who shared the vehicle do not
    // each show the whole day. The parameter hides the outer `chofer` on purpose of use here: for
    // a sheet it is the sheet's driver, not who has the vehicle now.
    const deQuien = (chofer: string) => {
      const { km, litros } = recorridoUnidad(idUuid, dia, consumo, { chofer })
      return { chofer, km, litros }
    }
    // Sheets come first, then the missing one, whose driver may be empty.
    return [
      ...suyas.map(suya => ({ ...comun, hoja: suya, ...deQuien(suya.chofer) })),
      ...(falta ? [{ ...comun, hoja: undefined, ...deQuien(chofer) }] : []),
    ]
  })
}

/** The sheets of all vehicles on any day, for the office. */
export const HojasFlotilla = observer(() => {
  const [dia, setDia] = useDia()
  const entrada = useEntrada()
  // At most one of the two is set, since `ver` empties both before it writes the new one.
  // `ver({})` therefore leads back to the list.
  const { hoja: idHoja = '', sinHoja = '' } = entrada.consulta
  /** Its address names the sheet: a reminder leads there, too. */
  const ver = (cual: { hoja?: string; sinHoja?: string }) =>
    entrada.fijarDestino(
      { ...entrada.consulta, pestana: 'hoja', hoja: '', sinHoja: '', ...cual },
      entrada.argumentos,
    )
  const [unidades, hojas] = [obtenerListaUnidades(), obtenerListaHojasDia()]
  const hoja = hojas.porUuid(idHoja)
  // The sheet's own vehicle goes first; `sinHoja` counts only while no sheet is found.
  const unidad = unidades.porUuid(hoja?.unidad ?? sinHoja)
  const usuarios = obtenerListaUsuarios()
  /** Whoever looks at one vehicle sees the same one on the other day. */
  const elegirDia = (otro: string) => {
    // The day changes in any case; from the list that is all there is to do.
    setDia(otro)
    if (!unidad) return
    // When several drivers had the vehicle that day, the last sheet in the list's order is taken.
    const suya = hojas.delDia(otro).findLast(una => una.unidad === unidad.idUuid)
    // Without a sheet on the other day the address names the vehicle instead, so one stays with it
    // and does not fall back to the list.
    ver(suya ? { hoja: suya.idUuid } : { sinHoja: unidad.idUuid })
  }
  // An open sheet shows its own day, which can differ from `dia` when the address led straight to
  // it. Noon keeps the date from slipping to a neighbouring day between time zones. Days to come
  // cannot be chosen, and an emptied field changes nothing.
  const fecha = (
    <CampoFecha
      etiqueta="Fecha de la hoja"
      valor={new Date(`${hoja?.dia ?? dia}T12:00:00`)}
      hasta={new Date()}
      alCambiar={elegida => elegida && elegirDia(diaLocal(elegida.getTime()))}
    />
  )
  // The key on the sheet makes a change of sheet start afresh, without state left from the one
  // before.
  if (unidad)
    return (
      <>
        <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center' }}>
          <Volver etiqueta="Flotilla" alPresionar={() => ver({})} />
          <div style={{ width: 220, padding: '8px 16px 0' }}>{fecha}</div>
        </div>
        {hoja ? (
          <HojaUnidad key={hoja.idUuid} hoja={hoja} unidad={unidad} />
        ) : (
          <CuerpoColumnas
            columna1={<SinHoja unidad={unidad} dia={dia} alAbrir={nueva => ver({ hoja: nueva.idUuid })} />}
          />
        )}
      </>
    )
  return (
    <CuerpoColumnas
      columna1={
        <Seccion
          titulo="Hojas de la flotilla"
          icono="assignment_outlined"
          subtitulo="Elige unidad y fecha para ver la hoja como el chofer."
        >
          {fecha}
          {filasDe(dia).map(({ idUuid, nombre, placas, chofer, km, litros, hoja: suya }) => {
            // A row with a sheet leads to that sheet, one without to its vehicle. The row and its
            // arrow button do the same.
            const abrir = () => ver(suya ? { hoja: suya.idUuid } : { sinHoja: idUuid })
            // The sheet's id comes first as key, because a vehicle with two sheets has two rows
            // and its own id would then appear twice.
            return (
              <FilaLista
                key={suya?.idUuid ?? idUuid}
                completa
                icono={suya ? 'assignment_turned_in_outlined' : 'directions_car_outlined'}
                titulo={nombre}
                datos={[
                  placas,
                  chofer ? usuarios.nombreDe(chofer) : obtenerListaAsignaciones().textoChofer(idUuid, dia),
                  km > 0 && `≈ ${cifraCorta(litros)} L`,
                ]}
                cifra={km > 0 && `${cifraCorta(km)} km`}
                estado={!suya ? 'Sin hoja' : hojaAbierta(suya) ? 'Abierta' : 'Cerrada'}
                botonesFijos
                botones={[
                  {
                    icono: 'chevron_right',
                    etiqueta: `Ver hoja de ${nombre}`,
                    alPresionar: abrir,
                  },
                ]}
                alTocar={abrir}
              />
            )
          })}
          {!unidades.activos.length && <span>No hay unidades en la flotilla.</span>}
        </Seccion>
      }
    />
  )
})
