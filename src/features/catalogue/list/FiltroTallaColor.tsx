/*
 * Two text fields and a clear button work on values that the parent owns. Each edit reports the
 * whole pair: from "M" and "Rojo", changing the color to "Azul" gives ("M", "Azul"). The button
 * empties both in one call.
 */
import { styled } from '@mui/material/styles'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { CampoTexto } from '#ui/campos/CampoTexto'

const Fila = styled('div')({
  display: 'grid',
  gridTemplateColumns: '1fr 1fr auto',
  alignItems: 'center',
  gap: 8,
  paddingTop: 6,
})

interface PropsFiltro {
  talla: string
  color: string
  alCambiar: (talla: string, color: string) => unknown
}

export const FiltroTallaColor = ({ talla, color, alCambiar }: PropsFiltro) => (
  <Fila>
    <CampoTexto pista="Talla" mayusculas="todas" valor={talla} alCambiar={valor => alCambiar(valor, color)} />
    <CampoTexto pista="Color" valor={color} alCambiar={valor => alCambiar(talla, valor)} />
    <BotonIcono
      icono="filter_alt_off_outlined"
      etiqueta="Quitar filtros de talla y color"
      alPresionar={() => alCambiar('', '')}
    />
  </Fila>
)
