/*
 * Draws the part of the customer editor that holds price level, credit term, authorised buyers and
 * fleet. Its fields read and write `editor.formulario`, so they are saved along with the rest of
 * that form. The vehicle dialog has a small form of its own, whose data reaches the editor through
 * `agregarVehiculo`. Modules in use and the customer's own data decide between a short version and
 * the full workshop profile.
 */
import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import {
  NIVELES_PRECIO,
  PLAZOS_CREDITO,
  type VehiculoFlotaCliente,
} from '#business/customer/PerfilTallerCliente'
import { vendeParaAutos } from '#features/autoparts/vendeParaAutos'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { useControlador } from '#nav/routes/pagina'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { Seccion } from '#ui/pages/Seccion'
import type { ControladorEditorCliente, VehiculoTecleado } from './ControladorEditorCliente'

/**
 * The `b` grows and pushes the button to the far end; a `p` takes a whole row, so the note on an
 * empty fleet wraps below them.
 */
const Flota = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 8,
  '& > b': { flex: '1 1 auto', fontSize: 14 },
  '& > p': { flexBasis: '100%', margin: 0, fontSize: 13, color: palette.text.secondary },
}))

/**
 * Empty parts drop out, and so does a plate that already serves as the alias. NISSAN NP300, 2019
 * and ABC-1 give "NISSAN NP300 2019 (ABC-1)"; alias ABC-1 with the same plate gives just "ABC-1".
 */
const textoVehiculo = ({ aliasUnidad, anio, placa }: VehiculoFlotaCliente) =>
  [aliasUnidad, anio, placa && placa !== aliasUnidad && `(${placa})`].filter(Boolean).join(' ')

/**
 * False means that the vehicle was not taken.
 */
type Agregar = (vehiculo: VehiculoTecleado) => boolean

const DialogoVehiculo = observer(({ agregar, cerrar }: { agregar: Agregar; cerrar: () => void }) => {
  const de = useControlador(
    'FormularioVehiculo',
    () =>
      new Formulario<VehiculoTecleado, true>(
        { marca: '', modelo: '', anio: '', placas: '' },
        {
          // The three texts are joined before trimming, so spaces count as nothing. A year alone,
          // such as 2019, is refused, and the fault is put on `marca`.
          revisar: ({ marca, modelo, placas }) =>
            `${marca}${modelo}${placas}`.trim()
              ? undefined
              : { campo: 'marca', mensaje: 'Escribe la marca y el modelo, o las placas' },
          // The form's result is `true` or nothing, so a false from `agregar` has to become
          // undefined to count as not saved.
          guardar: async datos => agregar(datos) || undefined,
        },
      ),
  )
  // None of its fields must be filled, and a make alone is no vehicle.
  const { marco, guardar } = useFormulario(de, { alGuardar: cerrar, porPasos: true })
  return (
    <MarcoDialogo
      titulo="Agregar vehículo a flota"
      icono="garage_outlined"
      cerrar={cerrar}
      principal={{ etiqueta: 'Agregar', alPresionar: guardar }}
    >
      <Par ref={marco}>
        <Campo de={de} campo="marca" etiqueta="Marca" autoFocus />
        <Campo de={de} campo="modelo" etiqueta="Modelo" />
        <Campo de={de} campo="anio" etiqueta="Año" tipo="cifras" maximo={4} />
        <Campo de={de} campo="placas" etiqueta="Placas / Económico" mayusculas="todas" />
      </Par>
    </MarcoDialogo>
  )
})

const Vehiculos = observer(({ editor }: { editor: ControladorEditorCliente }) => {
  const { vehiculos } = editor.formulario!.datos
  // `agregarVehiculo` is handed over as a bare function and called without `editor` before it, so
  // it must stay bound to its controller. The same goes for `marcarTaller` below.
  const agregar = () =>
    abrirDialogo<void>(cerrar => <DialogoVehiculo agregar={editor.agregarVehiculo} cerrar={() => cerrar()} />)
  // Vehicles are removed by `id` and not by their text or position, so two that read the same stay
  // apart.
  return (
    <>
      <Flota>
        <b>Flota vehicular registrada</b>
        <Boton icono="add" etiqueta="Agregar vehículo" alPresionar={agregar} />
        {vehiculos.length === 0 && <p>Sin vehículos registrados en este cliente.</p>}
      </Flota>
      {vehiculos.length > 0 && (
        <Flota>
          {vehiculos.map(vehiculo => (
            <Chip
              key={vehiculo.id}
              label={textoVehiculo(vehiculo)}
              onDelete={() => editor.quitarVehiculo(vehiculo.id)}
            />
          ))}
        </Flota>
      )}
    </>
  )
})

/** What a parts shop keeps of a customer: his price, his term, who may buy for him, and his vehicles. */
export const SeccionTaller = observer(({ editor }: { editor: ControladorEditorCliente }) => {
  // The editor has no form until it has loaded, and `!` checks nothing at run time: render this
  // section, and `Vehiculos` within it, only once the form is there.
  const de = editor.formulario!
  // Both values come from the form as it stands, not from the stored customer. With the modules
  // off, a customer marked as a workshop or with one vehicle still gets the full profile, so his
  // fleet isn't hidden.
  const { vehiculos, esTaller } = de.datos
  // A hardware store agrees on terms and on who may buy, too; of workshops it knows nothing.
  const talleres =
    moduloEnUso('niveles_precio_cliente') || vendeParaAutos() || esTaller || vehiculos.length > 0
  // Built once and placed in whichever version is shown, so the terms on offer are the same in
  // both.
  const plazo = (
    <Desplegable
      etiqueta="Días de crédito"
      valor={de.datos.diasCredito}
      opciones={PLAZOS_CREDITO}
      alCambiar={dias => de.cambiar('diasCredito', dias)}
    />
  )
  // The short version writes to the same `mecanicosAutorizados` as the full one; only the label
  // differs, and a text typed in one would show in the other.
  if (!talleres)
    return (
      <Seccion
        titulo="Compras a su cuenta"
        icono="badge_outlined"
        subtitulo="Plazo de crédito y quién puede comprar por él."
      >
        {plazo}
        <Campo
          de={de}
          campo="mecanicosAutorizados"
          etiqueta="Compradores autorizados"
          pista="Ej: Juan Pérez, Luis Gómez (separados por coma)"
        />
      </Seccion>
    )
  return (
    <Seccion
      titulo="Perfil de Taller / Flotilla"
      icono="garage_outlined"
      subtitulo="Tarifa automática en mostrador, plazo de crédito, mecánicos autorizados y vehículos."
    >
      <MarcoDeCampo de={de} campo="esTaller">
        {campo => (
          <Interruptor {...campo} etiqueta="Es taller mecánico o flotilla" alCambiar={editor.marcarTaller} />
        )}
      </MarcoDeCampo>
      <Par>
        <MarcoDeCampo de={de} campo="nivelPrecio">
          {campo => (
            <Desplegable
              {...campo}
              etiqueta="Nivel de precio"
              opciones={NIVELES_PRECIO}
              alCambiar={nivel => {
                campo.alCambiar(nivel)
                // A level other than the public one makes the customer a workshop: choosing
                // `mayoreo` sets `esTaller`. Going back to `publico` leaves the switch as it is.
                if (nivel !== 'publico') de.cambiar('esTaller', true)
              }}
            />
          )}
        </MarcoDeCampo>
        {plazo}
      </Par>
      <Campo
        de={de}
        campo="mecanicosAutorizados"
        etiqueta="Mecánicos / compradores autorizados"
        pista="Ej: Juan Pérez, Luis Gómez (separados por coma)"
      />
      <Vehiculos editor={editor} />
    </Seccion>
  )
})
