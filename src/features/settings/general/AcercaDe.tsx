/*
 * Shows the version of the program and three fixed statements about its purpose, as a list of
 * terms and descriptions.
 */
import { styled } from '@mui/material/styles'
import { plataforma } from '#platform/Plataforma'
import { FilaOpcion } from '../FilaOpcion'

/**
 * Each title also serves as the React key of its pair, so titles must differ.
 */
const PROPOSITO = [
  [
    'Nuestra misión',
    'Que cualquier tienda venda, cobre y lleve sus cuentas sin enredos, con internet o sin él.',
  ],
  ['Nuestra visión', 'Que el negocio de la esquina tenga las mismas herramientas que una gran cadena.'],
  ['Nuestra promesa', 'Tus datos son tuyos: se guardan en tu equipo y ninguna venta se pierde.'],
] as const

const Textos = styled('dl')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 10,
  margin: '8px 0 0',
  fontSize: 13.5,
  '& dt': { fontWeight: 700 },
  '& dd': { margin: 0, color: palette.text.secondary },
}))

export function AcercaDe() {
  // A build number of 0 or less is left out: version 2.1 with build 7 reads "Versión 2.1-b7", and
  // with build 0 just "Versión 2.1".
  const { version, compilacion } = plataforma().sistema.version
  return (
    <>
      <FilaOpcion
        icono="info_outlined"
        titulo="Tiendora"
        detalle={`Versión ${version}${compilacion > 0 ? `-b${compilacion}` : ''}`}
      />
      <Textos>
        {PROPOSITO.map(([titulo, texto]) => (
          <div key={titulo}>
            <dt>{titulo}</dt>
            <dd>{texto}</dd>
          </div>
        ))}
      </Textos>
    </>
  )
}
