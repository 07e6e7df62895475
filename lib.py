import math
OUT='/work/mechanisms/content/art/match3/'
def svg(name,defs,body,w=200,h=200,vb="-5 -4 210 210",ppu=200,attrs=''):
    open(OUT+name+'.svg','w').write(f'''<svg xmlns="http://www.w3.org/2000/svg" width="{w}" height="{h}" viewBox="{vb}" data-pixels-per-unit="{ppu}"{attrs}>
  <defs>
{defs.rstrip()}
    <filter id="soft" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="5"/></filter>
  </defs>
{body.strip(chr(10)).rstrip()}
</svg>
''')
def rad(i,*stops,cx=0.38,cy=0.28,r=0.85):
    return f'    <radialGradient id="{i}" cx="{cx}" cy="{cy}" r="{r}">'+''.join(f'<stop offset="{o}" stop-color="{c}"/>' for o,c in stops)+'</radialGradient>\n'
def lin(i,*stops,x2=0,y2=1):
    return f'    <linearGradient id="{i}" x1="0" y1="0" x2="{x2}" y2="{y2}">'+''.join(f'<stop offset="{o}" stop-color="{c}"/>' for o,c in stops)+'</linearGradient>\n'
def shadow(shape): return f'  <g transform="translate(0 9)" fill="#0a1030" opacity="0.4" filter="url(#soft)">{shape}</g>\n'
GLOSS='    <linearGradient id="gloss" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#ffffff" stop-opacity="0.95"/><stop offset="1" stop-color="#ffffff" stop-opacity="0.1"/></linearGradient>\n'
