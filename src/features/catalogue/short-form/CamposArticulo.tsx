import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type RefObject, useRef, useState } from 'react'
import { useAtajos } from '#nav/keyboard/AmbitoAtajos'
import { CampoTexto } from '#ui/campos/CampoTexto'
import type { Articulo } from '../Articulo'
import type { CampoFormulario, ControladorFormularioArticulo } from './ControladorFormularioArticulo'

const Campos = styled('div')({
  display: 'grid',
  gridTemplateColumns: '1fr 1fr',
  gap: 14,
  '& > :first-of-type': { gridColumn: '1 / -1' },
})

type Referencias = Record<CampoFormulario, RefObject<HTMLInputElement | null>>

/** The fields of the form and what "Guardar" does with them. */
export function useCamposArticulo(
  formulario: ControladorFormularioArticulo,
  alGuardar: (articulo: Articulo) => void,
) {
  const campos: Referencias = {
    nombre: useRef(null),
    codigoBarras: useRef(null),
    sku: useRef(null),
    precio: useRef(null),
    existencia: useRef(null),
  }
  const guardar = async () => {
    // Enter leads to what is still missing; only then is it an error.
    const falta = (['nombre', 'precio'] as const).find(campo => !formulario[campo].trim())
    const enfocado = document.activeElement
    if (falta && enfocado instanceof HTMLInputElement && enfocado !== campos[falta].current) {
      return campos[falta].current?.focus()
    }
    const guardado = await formulario.guardar()
    if (guardado) return alGuardar(guardado)
    const [primero] = Object.keys(formulario.errores) as CampoFormulario[]
    if (primero) campos[primero].current?.focus()
  }
  return { campos, guardar }
}

interface PropsCampos {
  formulario: ControladorFormularioArticulo
  campos: Referencias
}

/** The few fields that a product needs at the counter. */
export const CamposArticulo = observer(({ formulario, campos }: PropsCampos) => {
  const [enCodigo, setEnCodigo] = useState(false)
  const { articulo } = formulario
  // A scanner ends with Enter: that code is in, the form isn't done yet.
  useAtajos(
    26,
    [
      {
        tecla: 'Enter',
        accion: () => campos[formulario.nombre.trim() ? 'precio' : 'nombre'].current?.focus(),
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
      formulario.cambiar('codigoBarras', codigo)
      campos[formulario.nombre.trim() ? 'precio' : 'nombre'].current?.focus()
    },
  })
  const comun = (campo: CampoFormulario) => ({
    valor: formulario[campo],
    alCambiar: (valor: string) => formulario.cambiar(campo, valor),
    error: formulario.errores[campo],
    refCampo: campos[campo],
  })
  const codigo = {
    tipo: 'codigo' as const,
    alEntrar: () => setEnCodigo(true),
    alSalir: () => setEnCodigo(false),
    sinCorreccion: true,
  }
  return (
    <Campos>
      <CampoTexto {...comun('nombre')} etiqueta="Nombre" requerido autoFocus={!articulo} maximo={200} />
      <CampoTexto
        {...comun('codigoBarras')}
        {...codigo}
        etiqueta="Código de barras"
        pista="Escanéalo o escríbelo"
        maximo={64}
      />
      <CampoTexto
        {...comun('sku')}
        {...codigo}
        etiqueta="SKU"
        pista="Tu propia clave"
        mayusculas="todas"
        maximo={40}
      />
      {/* What changes most often in a product that is there already. */}
      <CampoTexto
        {...comun('precio')}
        etiqueta="Precio con IVA"
        tipo="dinero"
        requerido
        autoFocus={Boolean(articulo)}
      />
      {formulario.llevaExistencia && (
        <CampoTexto
          {...comun('existencia')}
          etiqueta="Existencia"
          pista="0"
          tipo="decimal"
          negativos={(articulo?.stock ?? 0) < 0}
        />
      )}
    </Campos>
  )
})
