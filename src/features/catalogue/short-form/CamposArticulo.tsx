import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type RefObject, useState } from 'react'
import { useAtajos } from '#nav/keyboard/AmbitoAtajos'
import { Campo } from '#ui/campos/Campo'
import { enfocarCampo } from '#ui/campos/enfocarSiguiente'
import type { Articulo } from '../Articulo'
import type { FormularioCorto } from './formularioArticulo'

const Campos = styled('div')({
  display: 'grid',
  gridTemplateColumns: '1fr 1fr',
  gap: 14,
  '& > :first-of-type': { gridColumn: '1 / -1' },
})

interface PropsCampos {
  de: FormularioCorto
  marco: RefObject<HTMLDivElement | null>
  articulo?: Articulo
}

/** The few fields that a product needs at the counter. */
export const CamposArticulo = observer(({ de, marco, articulo }: PropsCampos) => {
  const [enCodigo, setEnCodigo] = useState(false)
  const trasCodigo = () => enfocarCampo(marco.current, de.datos.nombre.trim() ? 'precio' : 'nombre')
  // A scanner ends with Enter: that code is in, the form isn't done yet.
  useAtajos(
    26,
    [
      {
        tecla: 'Enter',
        accion: trasCodigo,
        etiqueta: 'Siguiente campo',
        alEscribir: true,
        enBarra: false,
      },
    ],
    { activo: enCodigo },
  )
  // A code scanned into a name or a price is meant for neither.
  useAtajos(26, [], {
    alEscanear: codigo => {
      de.cambiar('codigoBarras', codigo)
      trasCodigo()
    },
  })
  const codigo = {
    de,
    tipo: 'codigo' as const,
    alEntrar: () => setEnCodigo(true),
    alSalir: () => setEnCodigo(false),
    sinCorreccion: true,
  }
  return (
    <Campos ref={marco}>
      <Campo de={de} campo="nombre" etiqueta="Nombre" requerido autoFocus={!articulo} maximo={200} />
      <Campo
        {...codigo}
        campo="codigoBarras"
        etiqueta="Código de barras"
        pista="Escanéalo o escríbelo"
        maximo={64}
      />
      <Campo {...codigo} campo="sku" etiqueta="SKU" pista="Tu propia clave" mayusculas="todas" maximo={40} />
      {/* What changes most often in a product that is there already. */}
      <Campo
        de={de}
        campo="precio"
        etiqueta="Precio con IVA"
        tipo="dinero"
        requerido
        autoFocus={Boolean(articulo)}
      />
      {!articulo?.esServicio && (
        <Campo
          de={de}
          campo="existencia"
          etiqueta="Existencia"
          pista="0"
          tipo="decimal"
          negativos={(articulo?.stock ?? 0) < 0}
        />
      )}
    </Campos>
  )
})
