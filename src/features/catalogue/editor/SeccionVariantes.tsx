import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { detalleVariante } from '#business/article/VarianteProducto'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { Pareja } from './CamposPrincipales'
import type { EditorArticulo } from './EditorArticulo'

const Lista = styled('ul')(({ theme: { palette } }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  '& li': {
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    borderTop: `1px solid ${palette.divider}`,
    '& small': { color: palette.text.secondary },
    '& button': { marginLeft: 'auto' },
  },
}))

/** Sizes and colours, each with a code of its own where it has one. */
export const SeccionVariantes = observer(({ editor }: { editor: EditorArticulo }) => {
  const { formulario: f, nuevaVariante, fallaVariante } = editor
  const primero = useRef<HTMLInputElement>(null)
  const { variantes, mismoCosto, mismoPrecio } = f.datos
  const campo = (clave: keyof typeof nuevaVariante) => ({
    valor: nuevaVariante[clave],
    alCambiar: (valor: string) => editor.escribirVariante(clave, valor),
    error: fallaVariante[clave],
    // With nothing typed Enter leads on.
    alEnviar: editor.varianteEmpezada ? agregar : undefined,
  })
  function agregar() {
    if (editor.agregarVariante()) primero.current?.focus()
  }
  return (
    <Seccion
      titulo="Tallas y colores"
      subtitulo="Costo y precio compartidos o por variante; código de barras propio opcional"
      icono="palette_outlined"
    >
      <MarcoDeCampo de={f} campo="mismoCosto">
        {comun => <Interruptor {...comun} etiqueta="Mismo costo en todas las variantes" />}
      </MarcoDeCampo>
      <MarcoDeCampo de={f} campo="mismoPrecio">
        {comun => <Interruptor {...comun} etiqueta="Mismo precio en todas las variantes" />}
      </MarcoDeCampo>
      <Pareja>
        <CampoTexto {...campo('talla')} etiqueta="Talla" mayusculas="todas" refCampo={primero} />
        <CampoTexto {...campo('color')} etiqueta="Color" />
        {!mismoCosto && <CampoTexto {...campo('costo')} etiqueta="Costo de esta variante" tipo="dinero" />}
        {!mismoPrecio && <CampoTexto {...campo('precio')} etiqueta="Precio de esta variante" tipo="dinero" />}
        <div className="entera">
          <CampoTexto
            {...campo('codigoBarras')}
            etiqueta="Código de barras de esta variante"
            pista="Opcional"
            tipo="codigo"
          />
        </div>
      </Pareja>
      <Boton icono="add" etiqueta="Agregar variante" alPresionar={agregar} />
      {variantes.length > 0 && (
        <Lista>
          {variantes.map(variante => (
            <li key={variante.idUuid}>
              <span>{detalleVariante(variante.talla, variante.color)}</span>
              <small>
                {[
                  variante.precio !== undefined && `Precio ${formatearDinero(variante.precio)} sin IVA`,
                  variante.codigoBarras,
                ]
                  .filter(Boolean)
                  .join('  ')}
              </small>
              <BotonIcono
                icono="close"
                etiqueta={`Quitar variante ${detalleVariante(variante.talla, variante.color)}`}
                tamano={18}
                alPresionar={() =>
                  f.cambiar(
                    'variantes',
                    variantes.filter(otra => otra.idUuid !== variante.idUuid),
                  )
                }
              />
            </li>
          ))}
        </Lista>
      )}
    </Seccion>
  )
})
