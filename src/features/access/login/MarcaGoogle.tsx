import { styled } from '@mui/material/styles'

const Disco = styled('span')({
  display: 'grid',
  placeItems: 'center',
  width: 20,
  height: 20,
  border: '1px solid #3c4043',
  borderRadius: '50%',
  background: 'white',
  color: '#4285F4',
  fontSize: 13,
  fontWeight: 700,
  lineHeight: 1,
})

/** By its colour and its letter people find the button. */
export const MarcaGoogle = () => <Disco aria-hidden>G</Disco>
