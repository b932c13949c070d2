/*
 * Renders two fixed lists, what is sent and what never is, and exports the introductory sentence
 * apart from them; the component doesn't draw that sentence itself.
 */
import { styled } from '@mui/material/styles'

export const POR_QUE_ENVIAMOS =
  'Para detectar fallas y mejorar la app, mandamos datos técnicos de este equipo. Nunca incluyen el contenido de tu negocio.'

/**
 * Each text is its own React key, so no sentence may appear twice in a list.
 */
const SI = [
  'Errores técnicos de la app (sin nombres, montos, productos ni clientes).',
  'Cuánto tardan acciones como abrir la app, cobrar, buscar o sincronizar.',
  'Qué funciones usas y cuántas veces (por ejemplo, Ventas o Clientes).',
  'Versión de la app, tipo de equipo y tamaño de la base local.',
]

/**
 * The first item carries an exception that depends on a setting; it belongs in the same sentence,
 * as the heading above says never.
 */
const NUNCA = [
  'Productos, precios, ventas, clientes ni sus datos; solo si enciendes «Mejorar catálogo sugerido», tus productos y costos.',
  'Contraseñas, PIN, tokens ni claves.',
  'Tu ubicación ni tus contactos.',
]

const Listas = styled('div')({
  fontSize: 14,
  lineHeight: 1.4,
  '& h3': { margin: '0 0 6px', fontSize: 14.5 },
  '& ul': { margin: '0 0 14px', paddingLeft: 18 },
  '& li + li': { marginTop: 4 },
})

/** The same words wherever it is told. */
export const LoQueEnviamos = () => (
  <Listas>
    <h3>Sí enviamos</h3>
    <ul>
      {SI.map(uno => (
        <li key={uno}>{uno}</li>
      ))}
    </ul>
    <h3>Nunca enviamos</h3>
    <ul>
      {NUNCA.map(uno => (
        <li key={uno}>{uno}</li>
      ))}
    </ul>
  </Listas>
)
