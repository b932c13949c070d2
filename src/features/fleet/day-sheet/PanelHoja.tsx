import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador, useEntrada } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { TiraAdjuntos } from '#ui/files/TiraAdjuntos'
import { FilaLista } from '#ui/lists/FilaLista'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { diaLocal } from '../diaLocal'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import {
  administraFlota,
  type HojaDia,
  hojaAbierta,
  obtenerListaFallos,
  obtenerListaHojasDia,
} from '../ListaHojasDia'
import { obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { MapaRecorrido } from '../MapaRecorrido'
import type { PuntoGps } from '../PuntoGps'
import { papelesDe } from '../papeles'
import { type DiaUnidad, recorridoUnidad } from '../recorridoUnidad'
import { diarioGps } from '../tracking/DiarioGps'
import { textoKm } from '../units/textosUnidad'
import { reportarFallo } from './DialogoFallo'
import { FilaFallo } from './FilaFallo'
import { FormularioHoja } from './FormularioHoja'
import { limpiarGpsDelDia } from './limpiarGps'
import { abrirPdfDia } from './pdfDiaUnidad'

const CADA_MS = 15_000
const veTrayectos = () => tienePermiso('acc.flota.ver_trayecto') || administraFlota()

/** One's own day, as this device noted it. */
function usePropio(persona: string, dia: string): readonly PuntoGps[] {
  const [puntos, setPuntos] = useState<readonly PuntoGps[]>([])
  useEffect(() => {
    let sigue = true
    const leer = async () => {
      const todos = await diarioGps.puntos(persona, dia)
      if (sigue) setPuntos(todos)
    }
    void leer()
    const reloj = setInterval(() => void leer(), CADA_MS)
    return () => {
      sigue = false
      clearInterval(reloj)
    }
  }, [persona, dia])
  return puntos
}

/** Who drives knows his way without a network; the office knows what has arrived there. */
const Trayecto = observer(({ hoja, unidad }: { hoja: HojaDia; unidad: Unidad }) => {
  const { chofer, dia } = hoja
  const propios = usePropio(chofer, dia)
  const [suyo, llegado] = [{ chofer, puntosDe: () => propios }, { chofer }].map(de =>
    recorridoUnidad(unidad.idUuid, dia, unidad.consumo, de),
  ) as [DiaUnidad, DiaUnidad]
  const { puntos, km, litros } = suyo.puntos.length > llegado.puntos.length ? suyo : llegado
  return (
    <Seccion titulo="Trayecto del día" icono="route">
      <span>
        {km.toFixed(1)} km · {litros.toFixed(2)} L · {puntos.length} puntos GPS
      </span>
      {puntos.length > 1 && (
        <div style={{ display: 'flex', height: 320, borderRadius: 12, overflow: 'hidden' }}>
          <MapaRecorrido puntos={puntos} abierto={hojaAbierta(hoja)} clave={hoja.idUuid} />
        </div>
      )}
    </Seccion>
  )
})

const Hoja = observer(({ hoja, unidad }: { hoja: HojaDia; unidad: Unidad }) => {
  const fotos = useControlador(`FotosHoja-${hoja.idUuid}`, () => papelesDe('flota_hoja', hoja.idUuid))
  const fallos = obtenerListaFallos().por('hoja', hoja.idUuid)
  const abierta = hojaAbierta(hoja)
  const usuarios = obtenerListaUsuarios()
  return (
    <CuerpoColumnas
      columna1={
        <>
          <Seccion
            titulo={unidad.nombre}
            icono="directions_car_outlined"
            subtitulo={`Chofer: ${usuarios.nombreDe(hoja.chofer)} · ${abierta ? 'Abierta' : 'Cerrada'}`}
          >
            <span>
              Odómetro de apertura: {textoKm(hoja.odometroKm)}
              {hoja.combustible !== undefined && ` · Combustible ${hoja.combustible}%`}
            </span>
            <span>
              Aceite {hoja.aceiteOk ? 'OK' : 'bajo'} · Refrigerante {hoja.refrigeranteOk ? 'OK' : 'bajo'}
            </span>
            {hoja.observaciones && <span>{hoja.observaciones}</span>}
            <div style={{ display: 'flex', flexWrap: 'wrap', gap: 8 }}>
              {veTrayectos() && (
                <Boton
                  icono="picture_as_pdf_outlined"
                  etiqueta="PDF reporte de unidad"
                  alPresionar={() => abrirPdfDia({ unidad, dia: hoja.dia, hoja })}
                />
              )}
              {(administraFlota() || tienePermiso('acc.flota.limpiar_gps')) && (
                <Boton
                  icono="delete_outlined"
                  etiqueta="Limpiar GPS del día"
                  destructivo
                  alPresionar={() => limpiarGpsDelDia(unidad, hoja.dia)}
                />
              )}
            </div>
          </Seccion>
          <Seccion titulo="Fotos" icono="photo_camera_outlined">
            <TiraAdjuntos de={fotos} puedeEditar={abierta} />
          </Seccion>
        </>
      }
      columna2={
        <>
          <Seccion
            titulo="Fallos del día"
            icono="report_problem_outlined"
            accesorio={
              abierta && (
                <Boton icono="add" etiqueta="Reportar fallo" alPresionar={() => reportarFallo(hoja)} />
              )
            }
          >
            {fallos.length ? (
              fallos.map(fallo => <FilaFallo key={fallo.idUuid} fallo={fallo} unidad={unidad} />)
            ) : (
              <span>Sin fallos reportados.</span>
            )}
          </Seccion>
          {(usuarios.esMio(hoja.chofer) || veTrayectos()) && <Trayecto hoja={hoja} unidad={unidad} />}
        </>
      }
    />
  )
})

/** A driver's own day: the vehicle that he has, or one that is free. */
const MiDia = observer(() => {
  const { yo } = obtenerListaUsuarios()
  const [unidades, asignaciones] = [obtenerListaUnidades(), obtenerListaAsignaciones()]
  const hojas = obtenerListaHojasDia()
  const { unidad: suya, hoja } = hojas.deHoy(yo)
  const unidad = unidades.porUuid(suya)
  if (hoja && unidad) return <Hoja key={hoja.idUuid} hoja={hoja} unidad={unidad} />
  if (unidad)
    return (
      <CuerpoColumnas
        columna1={
          <Seccion
            titulo={unidad.nombre}
            icono="directions_car_outlined"
            subtitulo="Abre la hoja para iniciar la ruta del día."
          >
            <FormularioHoja key={unidad.idUuid} unidad={unidad} chofer={yo} />
          </Seccion>
        }
      />
    )
  const tomadas = asignaciones.delDia(diaLocal())
  const dejada = unidades.porUuid(hojas.abiertaDe(yo)?.unidad ?? '')
  const quienLaTiene = dejada && obtenerListaUsuarios().nombreDe(tomadas.get(dejada.idUuid) ?? '')
  const libres = unidades.activos.filter(({ idUuid }) => !tomadas.has(idUuid))
  return (
    <CuerpoColumnas
      columna1={
        <Seccion
          titulo="Unidades libres"
          icono="directions_car_outlined"
          subtitulo="Elige una unidad libre para hoy e inicia tu recorrido."
        >
          {quienLaTiene && (
            <span>
              {dejada.nombre} la tiene ahora {quienLaTiene}. Lo que anotaste en tu hoja se conserva.
            </span>
          )}
          {libres.map(({ idUuid, nombre, placas }) => (
            <FilaLista
              key={idUuid}
              completa
              icono="directions_car_outlined"
              titulo={nombre}
              datos={[placas]}
              botonesFijos
              botones={[
                { icono: 'check', etiqueta: `Usar ${nombre}`, alPresionar: () => asignaciones.tomar(idUuid) },
              ]}
            />
          ))}
          {!libres.length && (
            <span>No hay unidades libres ahora. Pide a quien administra la flota que te asigne una.</span>
          )}
        </Seccion>
      }
    />
  )
})

/** The sheets of all vehicles on any day, for the office. */
const DeLaFlotilla = observer(() => {
  const [dia, setDia] = useState(diaLocal)
  const entrada = useEntrada()
  const { hoja: idHoja = '', sinHoja = '' } = entrada.consulta
  /** Its address names the sheet: a reminder leads there, too. */
  const ver = (cual: { hoja?: string; sinHoja?: string }) =>
    entrada.fijarDestino(
      { ...entrada.consulta, pestana: 'hoja', hoja: '', sinHoja: '', ...cual },
      entrada.argumentos,
    )
  const [unidades, hojas] = [obtenerListaUnidades(), obtenerListaHojasDia()]
  const hoja = hojas.porUuid(idHoja)
  const unidad = unidades.porUuid(hoja?.unidad ?? sinHoja)
  const choferes = obtenerListaAsignaciones().delDia(dia)
  const usuarios = obtenerListaUsuarios()
  if (unidad) {
    const chofer = choferes.get(unidad.idUuid) ?? ''
    return (
      <>
        <div style={{ padding: '8px 16px 0' }}>
          <Boton variante="texto" icono="arrow_back" etiqueta="Flotilla" alPresionar={() => ver({})} />
        </div>
        {hoja ? (
          <Hoja key={hoja.idUuid} hoja={hoja} unidad={unidad} />
        ) : (
          <CuerpoColumnas
            columna1={
              <Seccion titulo={unidad.nombre} icono="directions_car_outlined">
                {dia !== diaLocal() && <span>Sin hoja ese día.</span>}
                {dia === diaLocal() && !chofer && <span>Asígnale primero un chofer en Asignaciones.</span>}
                {dia === diaLocal() && chofer && (
                  <>
                    <span>{usuarios.nombreDe(chofer)} aún no abre la hoja. Puedes abrirla desde aquí.</span>
                    <FormularioHoja
                      key={unidad.idUuid}
                      unidad={unidad}
                      chofer={chofer}
                      alAbrir={nueva => ver({ hoja: nueva.idUuid })}
                    />
                  </>
                )}
              </Seccion>
            }
          />
        )}
      </>
    )
  }
  const delDia = hojas.delDia(dia)
  /** One for each driver that a vehicle had, and for who has it now without a sheet. */
  const filas = unidades.activos.flatMap(({ idUuid, nombre, placas }) => {
    const suyas = delDia.filter(otra => otra.unidad === idUuid)
    const chofer = choferes.get(idUuid) ?? ''
    const falta =
      !suyas.length || (dia === diaLocal() && chofer && !suyas.some(otra => otra.chofer === chofer))
    const comun = { idUuid, nombre, placas }
    return [
      ...suyas.map(suya => ({ ...comun, hoja: suya, chofer: suya.chofer })),
      ...(falta ? [{ ...comun, hoja: undefined, chofer }] : []),
    ]
  })
  return (
    <CuerpoColumnas
      columna1={
        <Seccion titulo="Hojas de la flotilla" icono="assignment_outlined">
          <CampoFecha
            etiqueta="Fecha de la hoja"
            valor={new Date(`${dia}T12:00:00`)}
            hasta={new Date()}
            alCambiar={fecha => fecha && setDia(diaLocal(fecha.getTime()))}
          />
          {filas.map(({ idUuid, nombre, placas, chofer, hoja: suya }) => (
            <FilaLista
              key={suya?.idUuid ?? idUuid}
              completa
              icono={suya ? 'assignment_turned_in_outlined' : 'directions_car_outlined'}
              titulo={nombre}
              datos={[placas, usuarios.nombreDe(chofer) || 'Sin chofer']}
              estado={!suya ? 'Sin hoja' : hojaAbierta(suya) ? 'Abierta' : 'Cerrada'}
              botonesFijos
              botones={[
                {
                  icono: 'chevron_right',
                  etiqueta: `Ver hoja de ${nombre}`,
                  alPresionar: () => ver(suya ? { hoja: suya.idUuid } : { sinHoja: idUuid }),
                },
              ]}
            />
          ))}
          {!unidades.activos.length && <span>No hay unidades en la flotilla.</span>}
        </Seccion>
      }
    />
  )
})

export const PanelHoja = observer(() => (administraFlota() ? <DeLaFlotilla /> : <MiDia />))
