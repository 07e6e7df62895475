#include "spare/sdk/RegisterObsolete.h"

#include "engine/content/Content.h"
#include "spare/sdk/pools/ObsoletePool.h"
#include "spare/sdk/sound/obsolete/SoundsManager.h"

namespace Modules::General {

void RegisterObsolete(Engine::Content& content) {
    using namespace Sound::Obsolete;
    content.components.Add<SoundsManager, SoundsSettings, SoundManager, SoundSettings, SingleSoundObject,
                           StreamingSoundObject, NativeSoundObject, StreamingAudioBuffer>();
    content.components.Add<HelperClasses::PoolableObject, Obsolete::ObjectPool, Obsolete::PoolManager,
                           Obsolete::PoolableObjectInfo>();
}

} // namespace Modules::General
