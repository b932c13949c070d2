/*
 * Shows a part's equivalent codes as chips that can be removed, and adds new ones through a
 * dialog. The dialog has a small form of its own, which checks the code against those already
 * listed and hands back a tidied one. The list then puts it into the part's form by replacing the
 * whole array; saving is left to that form.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { compactarCodigo } from '#business/article/textosBusqueda'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { traerAVista } from '#ui/traerAVista'
import type { CodigoFicha, DatosFicha } from '../DatosFicha'
import { textoEquivalente } from '../textos'
import { TIPOS_CODIGO } from '../vocabulario'

const Marco = styled('section')({
  '& .cabeza': { display: 'flex', alignItems: 'center', gap: 8 },
  '& h3': { flex: 1, margin: 0, fontSize: 14, fontWeight: 700 },
  '& .codigos': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  '& .codigos > *': { display: 'flex', minWidth: 0, scrollMargin: 8 },
})

/**
 * Only what both text fields share; each has its own maximum length.
 */
const mayusculas = { mayusculas: 'todas', sinCorreccion: true } as const

interface PropsDialogo {
  /**
   * The list as it was when the dialog opened, to tell a repeated code.
   */
  ya: readonly CodigoFicha[]
  cerrar: (codigo?: CodigoFicha) => void
}

const DialogoCodigoEquivalente = observer(({ ya, cerrar }: PropsDialogo) => {
  // The initializer runs once, so the form lasts as long as the dialog; one made at each drawing
  // would lose what has been typed.
  const [de] = useState(
    () =>
      new Formulario(
        { tipo: 'oem', marcaReferencia: '', codigo: '' },
        {
          revisar: ({ tipo, codigo }) => {
            // Codes are compared in compact form, and one without letters or numbers has nothing
            // left: it is refused like an empty one.
            const compacto = compactarCodigo(codigo)
            // The maker isn't looked at: the same code of the same type is a repeat even under
            // another maker, but it may be listed again under another type. The chips rely on
            // this, as their key is made of type and code.
            const repetido = ya.some(otro => otro.tipo === tipo && compactarCodigo(otro.codigo) === compacto)
            if (compacto && !repetido) return undefined
            // Only a code with something in it can be a repeat, so the compact text alone tells
            // which of the two reasons applies.
            const mensaje = compacto
              ? 'Ya está en la lista'
              : 'El código equivalente no puede estar vacío: lleva letras o números'
            return { campo: 'codigo', mensaje }
          },
          // Stores nothing: the tidied code is the dialog's answer to `agregar`. Only the ends are
          // trimmed, so signs and blanks within the code stay as they were typed.
          guardar: async ({ tipo, marcaReferencia, codigo }) => ({
            tipo,
            marcaReferencia: marcaReferencia.trim().toUpperCase(),
            codigo: codigo.trim().toUpperCase(),
          }),
        },
      ),
  )
  return (
    <DialogoFormulario
      de={de}
      titulo="Agregar código equivalente / OEM"
      icono="compare_arrows"
      ancho={400}
      cerrar={cerrar}
    >
      <Campo
        de={de}
        campo="codigo"
        etiqueta="Código"
        pista="Ej. D1060-1HA0A"
        requerido
        autoFocus
        {...mayusculas}
        maximo={60}
      />
      <Campo
        de={de}
        campo="marcaReferencia"
        etiqueta="Marca / armadora"
        pista="Ej. NISSAN, GONHER, FMSI"
        {...mayusculas}
        maximo={40}
      />
      <MarcoDeCampo de={de} campo="tipo">
        {campo => <Desplegable {...campo} etiqueta="Tipo de código" opciones={TIPOS_CODIGO} />}
      </MarcoDeCampo>
    </DialogoFormulario>
  )
})

/** Under which codes others sell the same part. */
export const CodigosFicha = observer(({ de }: { de: Formulario<DatosFicha> }) => {
  const { codigosPieza } = de.datos
  const [recien, setRecien] = useState<CodigoFicha>()
  const agregar = async () => {
    const nuevo = await abrirDialogo<CodigoFicha>(
      cerrar => <DialogoCodigoEquivalente ya={codigosPieza} cerrar={cerrar} />,
      'codigo-de-pieza',
    )
    if (!nuevo) return
    // The chip is found by identity, so the object kept here has to be the very one that goes into
    // the list; a copy would never be brought into view.
    setRecien(nuevo)
    // Read from the form again, since `codigosPieza` dates from before the dialog was opened and
    // would undo any change made to the list since then.
    de.cambiar('codigosPieza', [...de.datos.codigosPieza, nuevo])
  }
  return (
    <Marco>
      <div className="cabeza">
        <h3>Cruces OEM / equivalencias ({codigosPieza.length})</h3>
        <Boton variante="texto" icono="compare_arrows" etiqueta="Agregar código" alPresionar={agregar} />
      </div>
      <div className="codigos">
        {codigosPieza.map(codigo => (
          <span key={`${codigo.tipo} ${codigo.codigo}`} ref={codigo === recien ? traerAVista : undefined}>
            <FichaFiltro
              etiqueta={textoEquivalente(codigo)}
              activo
              seQuita
              alCambiar={() =>
                de.cambiar(
                  'codigosPieza',
                  codigosPieza.filter(otro => otro !== codigo),
                )
              }
            />
          </span>
        ))}
      </div>
    </Marco>
  )
})
