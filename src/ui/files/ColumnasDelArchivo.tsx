import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { Desplegable } from '../fields/Desplegable'
import { SeccionPlegable } from '../pages/SeccionPlegable'
import { letrasColumna } from './escribirXlsx'
import type { LecturaImportacion } from './importacion'

const SIN_USO = { valor: '', etiqueta: 'No se usa' }

const Columna = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 400px) 170px',
  alignItems: 'center',
  gap: 8,
  '& > span': { minWidth: 0, overflowWrap: 'anywhere' },
  '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
}))

interface PropsColumnas {
  lectura: LecturaImportacion<unknown>
  ocupado: boolean
  /** The user says what the column in that place is; empty: nothing of use. */
  alElegir: (lugar: number, campo: string) => unknown
}

/** What each column is taken for: nobody has to rename those of his old program. */
export function ColumnasDelArchivo({ lectura, ocupado, alElegir }: PropsColumnas) {
  const { columnas = [], columnasSinUso, campos = [], filas } = lectura
  const [abierta, setAbierta] = useState<boolean>()
  const expandida = abierta ?? filas.length === 0
  return (
    <SeccionPlegable
      titulo="Columnas del archivo"
      subtitulo={columnasSinUso.length ? `Sin usar: ${columnasSinUso.join(', ')}` : 'Todas se usan'}
      icono="view_column"
      expandida={expandida}
      alAlternar={() => setAbierta(!expandida)}
    >
      {columnas.map(({ encabezado, muestra, campo }, lugar) => {
        const nombre = encabezado || `Columna ${letrasColumna(lugar)}`
        return (
          (encabezado || muestra) && (
            // biome-ignore lint/suspicious/noArrayIndexKey: two may have one name, and they stay where they are
            <Columna key={lugar}>
              <span>
                {nombre}
                {muestra && <small>{muestra}</small>}
              </span>
              <Desplegable
                compacto
                pista={`Qué es ${nombre}`}
                valor={campo}
                opciones={[SIN_USO, ...campos]}
                deshabilitado={ocupado}
                alCambiar={elegido => {
                  // Others may still be to do.
                  setAbierta(true)
                  void alElegir(lugar, elegido)
                }}
              />
            </Columna>
          )
        )
      })}
    </SeccionPlegable>
  )
}
