#pragma once

#include "engine/scene/Component.h"
#include "engine/sound/SoundClip.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::Sound {

/// How much sound is kept in memory. Sizes are in megabytes.
class FeskSoundsSettings : public General::AssetSingleton<FeskSoundsSettings> {
public:
    float maxBufferSize = 10;
    float clipsSizeToUnload = 5; // at once, when there is more than that

    void Describe(Base::Fields& f) override {
        f("maxBufferSize", maxBufferSize)("clipsSizeToUnload", clipsSizeToUnload);
    }
};

/// Reads sound files and keeps them for the next time. When they are too many, those that nobody plays go, the ones
/// that were asked for again longest ago first and those that never were last.
class StreamingAudioBuffer : public Engine::Component {
public:
    using OnFinish = std::function<void(std::shared_ptr<Engine::SoundClip>)>;

    /// Calls at once when the sound is there, else in a later frame; with none when there is no such sound.
    [[nodiscard]] Base::Connection LoadClip(const std::string& clipPath, OnFinish onFinish);
    void UnloadClip(const std::string& clipPath);
    void UnloadAssets();

    float CurrentBufferSize() const;

protected:
    void Disabled() override { loadingClips.clear(); }

private:
    struct BufferItem {
        std::shared_ptr<Engine::SoundClip> clip;
        float memorySize = 0;
        double lastLoadTime;
    };
    Engine::Routine Load(std::string clipPath);

    std::map<std::string, BufferItem> cachedClips;
    std::map<std::string, Base::Signal<std::shared_ptr<Engine::SoundClip>>> loadingClips;
};

} // namespace Modules::Sound
