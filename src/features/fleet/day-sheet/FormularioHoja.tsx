/*
 * Opens the day sheet of a vehicle for a driver after asking for odometer, fuel, oil and coolant.
 * The form proposes the last known reading and follows it while open; on saving, the reading is
 * compared with the last one again, and an odd one has to be confirmed before the sheet is stored.
 * After that come the notice, the tracker if the driver is oneself, and `alAbrir`, in that order.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { leerDinero } from '#ui/text/formato'
import { diaLocal } from '../diaLocal'
import { type HojaDia, obtenerListaHojasDia } from '../ListaHojasDia'
import { obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { obtenerRastreadorGps } from '../tracking/RastreadorGps'
import { textoKm } from '../units/textosUnidad'

interface PropsHoja {
  unidad: Unidad
  chofer: string
  alAbrir?: (hoja: HojaDia) => void
}

/** More than a vehicle does between two sheets. */
const KM_DE_MAS = 5000

/** A digit too many or too few: once it is open, nobody corrects a sheet. */
export const odometroRaro = (km: number, ultimo: number): boolean =>
  ultimo > 0 && (km < ultimo || km > ultimo + KM_DE_MAS)

/**
 * Shows both readings side by side, so that a slipped digit stands out. The answer is true only
 * for going on with what was written.
 */
const confirmarOdometro = (km: number, ultimo: number) =>
  confirmarSiNo(
    'Revisa el odómetro',
    `La última lectura fue de ${textoKm(ultimo)} y escribiste ${textoKm(km)}. ¿Es correcto?`,
    { si: 'Sí, iniciar ruta', no: 'Corregir' },
  )

/** Of the vehicle as it is known by now: its form may have been open since before somebody else drove it. */
const ultimaLectura = ({ idUuid, odometroKm }: Unidad): number =>
  obtenerListaUnidades().porUuid(idUuid)?.odometroKm ?? odometroKm

/**
 * A reading of 0 becomes an empty field, so the driver must enter one himself instead of passing
 * on a zero; 1000 becomes "1000".
 */
const proponer = (unidad: Unidad) => ({ odometroKm: String(ultimaLectura(unidad) || '') })

/** What is looked at before a vehicle leaves. */
export const FormularioHoja = observer(({ unidad, chofer, alAbrir }: PropsHoja) => {
  // The key names vehicle, driver and day, so what was typed for one of them is not taken for
  // another, nor carried past midnight.
  const f = useControlador(
    `FormularioHoja-${unidad.idUuid}-${chofer}-${diaLocal()}`,
    () =>
      new Formulario(
        {
          ...proponer(unidad),
          combustible: '100',
          observaciones: '',
          aceiteOk: true,
          refrigeranteOk: true,
        },
        {
          campos: {
            odometroKm: {
              etiqueta: 'Odómetro (km)',
              tipo: 'decimal',
              obligatorio: 'Indica el odómetro para iniciar la ruta',
              invalido: 'Indica el odómetro para iniciar la ruta',
            },
            combustible: { etiqueta: 'Combustible (%)', tipo: 'decimal', invalido: 'Escribe de 0 a 100' },
            observaciones: { etiqueta: 'Observaciones', lineas: 2 },
          },
          // Both ends, 0 and 100, are allowed. A text that gives no number counts as 0 here and
          // passes the range.
          revisar: ({ combustible }) => {
            const pct = leerDinero(combustible) ?? 0
            return pct < 0 || pct > 100 ? { campo: 'combustible', mensaje: 'Escribe de 0 a 100' } : undefined
          },
          guardar: async ({ odometroKm, combustible, ...datos }): Promise<HojaDia | undefined> => {
            const km = leerDinero(odometroKm) ?? 0
            // Read again at this moment, not taken from when the form opened, since somebody else
            // may have driven meanwhile.
            const ultimo = ultimaLectura(unidad)
            // After 84,210 a reading up to 89,210 passes unasked, while 8421 or 89,211 brings the
            // question. "Corregir" ends here without a sheet, and the form stays as it was filled
            // in.
            if (odometroRaro(km, ultimo) && !(await confirmarOdometro(km, ultimo))) return undefined
            return obtenerListaHojasDia().abrir({
              ...datos,
              unidad: unidad.idUuid,
              chofer,
              odometroKm: km,
              combustible: leerDinero(combustible),
            })
          },
          alFallar: 'No se pudo abrir la hoja',
        },
      ),
  )
  // The form reads the proposal anew as the vehicle's row changes. What `seguir` returns ends that
  // when the form goes or the vehicle changes.
  useEffect(() => f.seguir(() => proponer(unidad)), [f, unidad])
  const abrir = async () => {
    const hoja = await f.guardar()
    // Without a sheet, as after "Corregir", nothing was opened: no notice and no tracker.
    if (!hoja) return
    avisarHecho('Hoja abierta — ya puedes marcar el trayecto')
    // Only the driver's own device should note the way; the office may open a sheet for him. It is
    // not waited for, so that `alAbrir` comes at once.
    if (obtenerListaUsuarios().esMio(chofer)) void obtenerRastreadorGps().alSalirDeRuta()
    alAbrir?.(hoja)
  }
  return (
    <>
      <Campos de={f} nombres={['odometroKm', 'combustible']} />
      <MarcoDeCampo de={f} campo="aceiteOk">
        {campo => <Interruptor {...campo} etiqueta="Nivel de aceite OK" />}
      </MarcoDeCampo>
      <MarcoDeCampo de={f} campo="refrigeranteOk">
        {campo => <Interruptor {...campo} etiqueta="Refrigerante OK" />}
      </MarcoDeCampo>
      <Campos de={f} nombres={['observaciones']} />
      <Boton variante="relleno" icono="play_arrow" etiqueta="Iniciar ruta / abrir hoja" alPresionar={abrir} />
    </>
  )
})
