/*
 * Shows the text and number fields side by side in their various states. Most samples share one
 * text and one price, so typing in one shows at once in the others.
 */
import { useState } from 'react'
import { CampoNumero } from '../CampoNumero'
import { CampoTexto } from '../CampoTexto'
import { Muestra } from './Muestra'

export function Campos() {
  const [texto, setTexto] = useState('Martillo de uña')
  // Undefined is the price of an empty field. "Piezas" shows the same price cut to a whole number,
  // 1234 for 1234.5, and what is typed there replaces it for the other two.
  const [precio, setPrecio] = useState<number | undefined>(1234.5)
  const [codigo, setCodigo] = useState('')
  // Spread into the samples that share the text. "Vacío" writes to it too but has a fixed empty
  // value, so it stays empty while the others change.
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
    </>
  )
}
