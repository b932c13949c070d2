/*
 * Shows the field, dropdown, copy and filter controls under titled panels, wired to a handful of
 * useState values. Data goes down as valor and comes back through alCambiar, so the controls are
 * controlled ones and hold to what the state says. Many controls share one value on purpose:
 * typing in one text field redraws its siblings with the same text. A few are pinned to a fixed
 * valor while still writing to the shared state, so input there shows up in the neighbours and not
 * in the field itself. Nothing is stored, and leaving the view resets it all.
 */
import { useState } from 'react'
import { FiltroTallaColor } from '#business/article/FiltroTallaColor'
import { FiltroBasculaPerecedero } from '#features/catalogue/list/FiltroBasculaPerecedero'
import { CampoNumero } from '#ui/fields/CampoNumero'
import { CampoTelefono, type PaisTelefonoCliente } from '#ui/fields/CampoTelefono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { DesplegableCatalogo } from '#ui/fields/DesplegableCatalogo'
import { InterruptorConIva } from '#ui/fields/InterruptorConIva'
import { FichaCopiable } from '#ui/text/FichaCopiable'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { TextoCopiable } from '#ui/text/TextoCopiable'
import { articulosMuestra } from './datos'
import { Muestra } from './Muestra'

/**
 * Pairs of code and name, the code first because that is what regimen holds. The const assertion
 * keeps them as readonly tuples; without it TypeScript would see arrays of strings of unknown
 * length.
 */
const REGIMENES = [
  ['601', 'General de Ley Personas Morales'],
  ['605', 'Sueldos y Salarios e Ingresos Asimilados a Salarios'],
  ['612', 'Personas Físicas con Actividades Empresariales y Profesionales'],
  ['626', 'Régimen Simplificado de Confianza'],
] as const
/**
 * Built once when the module loads, so renders reuse the same array instead of making 20,000
 * objects again on every keystroke. The id becomes valor, which is why the chosen article is kept
 * as a number.
 */
const MUCHAS = articulosMuestra(20_000).map(uno => ({
  valor: uno.id,
  etiqueta: uno.nombre,
  detalle: uno.sku,
}))
/**
 * Three dropdowns share these options. The last one is marked deshabilitada, which shows a single
 * blocked option inside a list that otherwise works.
 */
const GIROS = [
  { valor: 'abarrotes', etiqueta: 'Abarrotes', icono: 'storefront_outlined' },
  { valor: 'ferreteria', etiqueta: 'Ferretería', icono: 'handyman_outlined' },
  { valor: 'refacciones', etiqueta: 'Refacciones', icono: 'directions_car_outlined', deshabilitada: true },
]

/**
 * All state lives here and not in the panels, since a value often has to reach several controls at
 * once.
 */
export function Campos() {
  // Must match the first item of a pair in REGIMENES to name a choice; '612' does. The dropdown
  // with an error is pinned to '999', which no pair has, so a choice made there changes the
  // dropdown before it and leaves its own value as it was.
  const [regimen, setRegimen] = useState('612')
  // Starts undefined, so the long list begins with nothing chosen.
  const [articulo, setArticulo] = useState<number>()
  // The enabled and the disabled dropdown both show this value. The compact one is always given
  // undefined, so it stays unchosen even though picking from it updates giro.
  const [giro, setGiro] = useState('abarrotes')
  // Plain digits with no spaces or country prefix; the country is kept apart in pais. The second
  // phone field is pinned to '55' to hold its error state, but what is typed there still lands
  // here.
  const [telefono, setTelefono] = useState('5512345678')
  // The type argument is needed because the literal alone would be inferred as string, which is
  // wider than the country type. Both phone fields share it, so changing the country in one
  // changes both.
  const [pais, setPais] = useState<PaisTelefonoCliente>('mexico')
  // Two switches show opposite sides of this one flag. The second receives the negated value and
  // negates what it reports: from true it shows off, turning it on reports true, and conIva
  // becomes false, so the first goes off.
  const [conIva, setConIva] = useState(true)
  // One object serves both filters, and each handler replaces only its own pair of keys. The old
  // object must be spread first, as setFiltro replaces the whole value. Choosing 'CH' and 'Azul'
  // from this start gives bascula true, perecedero false, talla 'CH', color 'Azul'.
  const [filtro, setFiltro] = useState({ bascula: true, perecedero: false, talla: 'XL', color: '' })
  // Shared by the text fields that spread comun. Tapping the one that opens a selector writes
  // 'Elegido' here, and they all change together.
  const [texto, setTexto] = useState('Martillo de uña')
  // Undefined is allowed so that an emptied number field has a value to report. The whole-number
  // field shows Math.trunc of it, 1234 for 1234.5, and the && before it passes undefined through
  // where Math.trunc would give NaN. An edit in that field writes to the same state, so the price
  // and the quantity follow it.
  const [precio, setPrecio] = useState<number | undefined>(1234.5)
  // Kept apart from texto so that what is typed in the secret field is not repeated in the others.
  const [codigo, setCodigo] = useState('')
  // Rebuilt on each render so that it carries the current text. Props written after the spread
  // would win over these two.
  const comun = { valor: texto, alCambiar: setTexto }
  return (
    <>
      <Muestra titulo="CampoTexto" columnas>
        <CampoTexto {...comun} etiqueta="Nombre" requerido ayuda="Como aparece en el ticket." />
        <CampoTexto {...comun} etiqueta="Con error" error="El nombre del artículo es obligatorio" />
        <CampoTexto
          valor=""
          alCambiar={setTexto}
          etiqueta="Vacío"
          pista="Ej. Martillo"
          icono="sell_outlined"
        />
        <CampoTexto {...comun} etiqueta="Deshabilitado" deshabilitado />
        <CampoTexto {...comun} etiqueta="Solo lectura" soloLectura />
        <CampoTexto {...comun} etiqueta="Abre un selector" soloLectura alTocar={() => setTexto('Elegido')} />
        <CampoTexto valor={codigo} alCambiar={setCodigo} etiqueta="Clave" tipo="secreto" />
        <CampoTexto {...comun} etiqueta="Notas" lineas={2} lineasMaximas={4} />
        <CampoTexto {...comun} pista="Compacto" compacto />
      </Muestra>
      <Muestra titulo="CampoNumero" columnas>
        <CampoNumero valor={precio} alCambiar={setPrecio} etiqueta="Precio" tipo="dinero" />
        <CampoNumero valor={precio} alCambiar={setPrecio} etiqueta="Cantidad" />
        <CampoNumero
          valor={precio && Math.trunc(precio)}
          alCambiar={setPrecio}
          etiqueta="Piezas"
          tipo="entero"
          minimo={1}
        />
      </Muestra>
      <Muestra titulo="Desplegable, DesplegableCatalogo" columnas>
        <Desplegable etiqueta="Giro" valor={giro} opciones={GIROS} alCambiar={setGiro} />
        <Desplegable
          etiqueta="Artículo (20,000)"
          valor={articulo}
          opciones={MUCHAS}
          alCambiar={setArticulo}
        />
        <DesplegableCatalogo
          etiqueta="Régimen fiscal"
          pista="Elige el régimen"
          valor={regimen}
          opciones={REGIMENES}
          alCambiar={setRegimen}
        />
        <DesplegableCatalogo
          etiqueta="Con error"
          pista="Elige el régimen"
          valor="999"
          opciones={REGIMENES}
          alCambiar={setRegimen}
          error="Elige un régimen"
        />
        <Desplegable
          etiqueta="Deshabilitado"
          valor={giro}
          opciones={GIROS}
          alCambiar={setGiro}
          deshabilitado
        />
        <Desplegable pista="Compacto" valor={undefined} opciones={GIROS} alCambiar={setGiro} compacto />
      </Muestra>
      <Muestra titulo="CampoTelefono" columnas>
        <CampoTelefono valor={telefono} alCambiar={setTelefono} pais={pais} alCambiarPais={setPais} />
        <CampoTelefono
          valor="55"
          alCambiar={setTelefono}
          pais={pais}
          alCambiarPais={setPais}
          error="Escribe los 10 dígitos"
        />
      </Muestra>
      <Muestra titulo="InterruptorConIva">
        <InterruptorConIva conIva={conIva} alCambiar={setConIva} />
        <InterruptorConIva conIva={!conIva} alCambiar={valor => setConIva(!valor)} />
      </Muestra>
      <Muestra titulo="FichaCopiable, TextoCopiable">
        <FichaCopiable etiqueta="SKU" valor="MAR-001" icono="tag_rounded" />
        <FichaCopiable
          etiqueta="Precio venta c/IVA"
          valor="116"
          texto="$116.00"
          icono="payments_outlined"
          destacada
        />
        <FichaCopiable
          etiqueta="Existencia"
          valor="4"
          icono="inventory_2_outlined"
          color="#B45309"
          destacada
        />
        <TextoCopiable etiqueta="Nombre" valor="Martillo de uña" estilo={{ fontSize: 20, fontWeight: 700 }} />
      </Muestra>
      <Muestra titulo="FilaCopiable" columnas>
        <FilaCopiable etiqueta="Código de barras" valor="7501234567890" icono="qr_code_2" />
        <FilaCopiable
          etiqueta="Ubicación"
          valor="Pasillo 3, anaquel B, nivel 2, junto a las escaleras"
          icono="shelves"
        />
      </Muestra>
      <Muestra titulo="Filtros" columnas>
        <FiltroBasculaPerecedero
          {...filtro}
          alCambiar={(bascula, perecedero) => setFiltro({ ...filtro, bascula, perecedero })}
        />
        <FiltroTallaColor
          {...filtro}
          variantes={[
            { talla: 'CH', color: 'Azul' },
            { talla: 'XL', color: 'Rojo' },
          ]}
          alCambiar={(talla, color) => setFiltro({ ...filtro, talla, color })}
        />
      </Muestra>
    </>
  )
}
