from lib import *
gold=lin('gold',(0,'#fff3ad'),(0.45,'#ffcf45'),(1,'#e88d17'))+rad('face',(0,'#fff7c9'),(0.6,'#ffd653'),(1,'#f0a01f'))+lin('stone',(0,'#d9cfe6'),(1,'#9485ad'))+lin('gem',(0,'#8dffe9'),(1,'#12a8a0'))
import math
rays=''.join(f'<path d="M200 22 L222 74 L178 74 Z" transform="rotate({a} 200 196)"/>' for a in range(0,360,30))
idol=shadow('<circle cx="200" cy="204" r="172"/>')+f'''
  <g fill="url(#gold)" stroke="#8a4a0a" stroke-width="10" stroke-linejoin="round">{rays}</g>
  <circle cx="200" cy="196" r="126" fill="#8a4a0a"/><circle cx="200" cy="196" r="115" fill="url(#face)"/>
  <circle cx="200" cy="196" r="98" fill="none" stroke="#d98312" stroke-width="7" stroke-dasharray="14 12"/>
  <path d="M140 164 Q160 142 184 164 M216 164 Q240 142 260 164" fill="none" stroke="#8a4a0a" stroke-width="11" stroke-linecap="round"/>
  <ellipse cx="162" cy="184" rx="15" ry="19" fill="url(#gem)" stroke="#0b5a58" stroke-width="6"/><ellipse cx="238" cy="184" rx="15" ry="19" fill="url(#gem)" stroke="#0b5a58" stroke-width="6"/>
  <path d="M200 186 L188 220 H212 Z" fill="#e88d17"/>
  <path d="M152 236 Q200 280 248 236 Q200 256 152 236 Z" fill="#fff" stroke="#8a4a0a" stroke-width="9" stroke-linejoin="round"/>
  <path d="M200 92 L222 116 L200 142 L178 116 Z" fill="url(#gem)" stroke="#0b5a58" stroke-width="8" stroke-linejoin="round"/>
  <path d="M112 160 Q124 118 160 100" fill="none" stroke="#fff" stroke-width="12" stroke-linecap="round" opacity="0.85"/>
'''
def slab(path,cracks,hx):
    return f'<g><path d="{path}" fill="url(#stone)" stroke="#4d3f66" stroke-width="10" stroke-linejoin="round"/><path d="{cracks}" fill="none" stroke="#6d5d8a" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"/><path d="{hx}" fill="none" stroke="#fff" stroke-width="8" stroke-linecap="round" opacity="0.75"/></g>'
slabs=[
 slab('M150 150 L262 134 L284 236 L196 268 L128 228 Z','M180 176 l26 24 l-10 30 M236 168 l12 26','M158 164 L206 157'),
 slab('M206 262 L296 232 L388 250 L382 352 Q380 386 344 386 L218 384 Z','M260 290 l30 26 l-8 36 M330 276 l18 30','M232 276 L286 258'),
 slab('M262 134 L250 14 L346 14 Q384 16 386 54 L388 250 L284 238 Z','M300 60 l28 34 l-14 30 M346 150 l-26 28','M270 30 H334'),
 slab('M12 226 L128 224 L200 266 L216 384 L54 386 Q16 384 14 348 Z','M60 270 l34 22 l-6 40 M140 300 l20 38','M28 242 H110'),
 slab('M14 232 L12 54 Q16 16 54 14 L256 12 L268 134 L148 152 L126 230 Z','M70 70 l36 30 l-12 44 M180 50 l-14 40 l24 22','M32 52 Q36 32 58 30 L150 28'),
]
for h in range(1,7):
    body=idol+''.join(slabs[:h-1])
    svg('Artifact2x2' if h==1 else f'Artifact2x2Stone{h-1}',gold,body,w=400,h=400,vb='-10 -8 420 420',ppu=200)
svg('ArtifactReceiver',lin('g',(0,'#b7ff8a'),(1,'#2fae3a')),'''
  <path d="M30 150 H170 V120 H130 V60 H70 V120 H30 Z" fill="none"/>
  <path d="M100 176 L36 108 H74 V30 H126 V108 H164 Z" fill="url(#g)" stroke="#135c1c" stroke-width="10" stroke-linejoin="round"/>
''')
