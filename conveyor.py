from lib import *
# a cell of the belt, drawn to the right
svg('ConveyorBelt', lin('rim',(0,'#f1f4ff'),(1,'#98a3cf'))+lin('rubber',(0,'#4b3f63'),(1,'#2e2642')),'''
  <rect x="2" y="2" width="196" height="196" rx="40" fill="#1d1730"/>
  <rect x="9" y="9" width="182" height="182" rx="34" fill="url(#rim)"/>
  <rect x="22" y="22" width="156" height="156" rx="24" fill="#1d1730"/>
  <rect x="27" y="27" width="146" height="146" rx="20" fill="url(#rubber)"/>
  <path d="M20 46 Q20 20 46 20 H120" fill="none" stroke="#ffffff" stroke-width="6" stroke-linecap="round" opacity="0.7"/>
''',vb='0 0 200 200')
# joins two cells, from one to the other
svg('ConveyorLink', lin('rubber',(0,'#4b3f63'),(1,'#2e2642'))+lin('arrow',(0,'#ffe27a'),(1,'#ffb02e')),'''
  <rect x="40" y="27" width="120" height="146" fill="url(#rubber)"/>
  <g fill="none" stroke="#7a4a12" stroke-width="26" stroke-linecap="round" stroke-linejoin="round"><path d="M86 72 L114 100 L86 128"/></g>
  <g fill="none" stroke="url(#arrow)" stroke-width="16" stroke-linecap="round" stroke-linejoin="round"><path d="M86 72 L114 100 L86 128"/></g>
''',vb='0 0 200 200')
# the way out of an open belt to the right
svg('ConveyorGate', lin('brass',(0,'#ffe9a3'),(1,'#e89a24'))+rad('hole',(0,'#c79bff'),(0.6,'#7a3fe0'),(1,'#3c1a86'),cx=0.5,cy=0.5,r=0.55),'''
  <rect x="70" y="8" width="60" height="184" rx="30" fill="#8a4d0c"/>
  <rect x="77" y="15" width="46" height="170" rx="23" fill="url(#brass)"/>
  <rect x="88" y="28" width="24" height="144" rx="12" fill="#5a2d0a"/>
  <rect x="92" y="32" width="16" height="136" rx="8" fill="url(#hole)"/>
  <path d="M85 46 V110" stroke="#ffffff" stroke-width="5" stroke-linecap="round" opacity="0.85"/>
''',vb='0 0 200 200')
paper=lin('paper',(0,'#ffd7a1'),(1,'#d98f4a'))+lin('side',(0,'#e6a662'),(1,'#b86f30'))+lin('ribbon',(0,'#ff7a9c'),(1,'#e02f62'))
def box(lid):
    s=shadow('<rect x="26" y="40" width="148" height="140" rx="20"/>')
    s+='''  <rect x="22" y="46" width="156" height="132" rx="20" fill="#7a4217"/>
  <rect x="31" y="55" width="138" height="114" rx="13" fill="url(#side)"/>
'''
    if lid:
        s+='''  <rect x="82" y="55" width="36" height="114" fill="url(#ribbon)"/>
  <rect x="14" y="30" width="172" height="58" rx="18" fill="#7a4217"/>
  <rect x="23" y="39" width="154" height="40" rx="11" fill="url(#paper)"/>
  <rect x="80" y="39" width="40" height="40" fill="url(#ribbon)"/>
  <path d="M100 40 C70 -8 30 8 58 36 Z M100 40 C130 -8 170 8 142 36 Z" fill="url(#ribbon)" stroke="#9c1440" stroke-width="8" stroke-linejoin="round"/>
  <circle cx="100" cy="38" r="13" fill="#ff9db6" stroke="#9c1440" stroke-width="7"/>
  <path d="M34 48 H70" stroke="#fff" stroke-width="7" stroke-linecap="round" opacity="0.8"/>
'''
    else:
        s+='''  <path d="M31 62 L6 30 L62 18 L82 55 Z M169 62 L194 30 L138 18 L118 55 Z" fill="url(#paper)" stroke="#7a4217" stroke-width="9" stroke-linejoin="round"/>
  <rect x="34" y="52" width="132" height="26" rx="9" fill="#5a2d0a"/>
  <g stroke="#9c1440" stroke-width="6"><circle cx="74" cy="52" r="19" fill="#ff6f94"/><circle cx="128" cy="52" r="19" fill="#62b8ff" stroke="#1a5ca8"/><circle cx="101" cy="44" r="22" fill="#ffd84a" stroke="#a8700c"/></g>
  <rect x="31" y="72" width="138" height="97" rx="10" fill="url(#side)"/>
  <path d="M44 84 H92" stroke="#fff" stroke-width="7" stroke-linecap="round" opacity="0.55"/>
  <path d="M78 118 h44 M78 136 h30" stroke="#8a4d1c" stroke-width="8" stroke-linecap="round" opacity="0.7"/>
'''
    return s
svg('ConveyorParcel2',paper,box(True),vb='-5 -12 210 210')
svg('ConveyorParcel1',paper,box(False),vb='-5 -2 210 210')
# what flies to the goal
svg('ConveyorParcel',rad('ball',(0,'#fff2ad'),(0.5,'#ffcf3d'),(1,'#f09a12')),shadow('<circle cx="100" cy="98" r="72"/>')+'''
  <circle cx="100" cy="96" r="78" fill="#99600a"/>
  <circle cx="100" cy="96" r="69" fill="url(#ball)"/>
  <path d="M100 46 L114 80 L150 83 L122 106 L131 142 L100 122 L69 142 L78 106 L50 83 L86 80 Z" fill="#ff5f8a" stroke="#b01c4c" stroke-width="8" stroke-linejoin="round"/>
  <path d="M52 72 Q62 48 86 40" fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round" opacity="0.85"/>
''')
svg('ConveyorPlate',lin('plate',(0,'#8f9bcf'),(1,'#5f6a9c')),'''
  <ellipse cx="100" cy="104" rx="56" ry="50" fill="#262c50" opacity="0.6"/>
  <ellipse cx="100" cy="98" rx="54" ry="48" fill="#2b3158"/><ellipse cx="100" cy="98" rx="46" ry="40" fill="url(#plate)"/>
  <path d="M80 98 L95 112 L122 84" fill="none" stroke="#7dffb0" stroke-width="13" stroke-linecap="round" stroke-linejoin="round"/>
''',vb='0 0 200 200')
