/*
 * Loads clips by path and shares them among all who ask. Requests for a path that is still loading
 * join one signal, which Load() raises once; later ones are answered from the cache. After each
 * load the cache is cut down if it has grown too big.
 */
#include "sdk/sound/categories/StreamingAudioBuffer.h"

#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

#include <algorithm>
#include <limits>

namespace Modules::Sound {
namespace {

constexpr float MB_MULTIPLIER = 9.7e-7f;

}

Base::Connection StreamingAudioBuffer::LoadClip(const std::string& clipPath, OnFinish onFinish) {
    if (const auto cached = cachedClips.find(clipPath); cached != cachedClips.end()) {
        cached->second.lastLoadTime = Engine::App().clock.UnscaledNow();
        onFinish(cached->second.clip);
        return {};
    }
    const bool isNew = !loadingClips.contains(clipPath);
    auto connection = loadingClips[clipPath].Subscribe(std::move(onFinish));
    if (isNew) StartRoutine(Load(clipPath));
    return connection;
}

Engine::Routine StreamingAudioBuffer::Load(std::string clipPath) {
    // Waiting a frame lets the caller receive its connection before it is called back.
    co_await Engine::NextFrame();
    auto clip = Engine::SoundClip::Load(clipPath);
    if (clip) {
        // A clip of 1,000,000 frames and 2 channels counts as 3.88.
        const float size =
            MB_MULTIPLIER * 2 * static_cast<float>(clip->Frames() * static_cast<std::size_t>(clip->Channels()));
        cachedClips[clipPath] = {clip, size, std::numeric_limits<double>::max()};
    }
    // Removed before the call, so a listener that asks for the same path again does not join a
    // finished load.
    loadingClips.extract(clipPath).mapped().Raise(clip);
    if (CurrentBufferSize() > FeskSoundsSettings::Instance().maxBufferSize) UnloadAssets();
}

void StreamingAudioBuffer::UnloadClip(const std::string& clipPath) { cachedClips.erase(clipPath); }

void StreamingAudioBuffer::UnloadAssets() {
    std::vector<std::map<std::string, BufferItem>::iterator> unused;
    // A count of 1 means that only the cache holds the clip.
    for (auto item = cachedClips.begin(); item != cachedClips.end(); ++item)
        if (item->second.clip.use_count() == 1) unused.push_back(item);
    std::stable_sort(unused.begin(), unused.end(),
                     [](auto& a, auto& b) { return a->second.lastLoadTime < b->second.lastLoadTime; });
    float unloaded = 0;
    for (auto item : unused) {
        // Checked before each removal: with a limit of 5 and clips of 3 each, two go.
        if (unloaded > FeskSoundsSettings::Instance().clipsSizeToUnload) return;
        unloaded += item->second.memorySize;
        cachedClips.erase(item);
    }
}

float StreamingAudioBuffer::CurrentBufferSize() const {
    float size = 0;
    for (auto& [path, item] : cachedClips) size += item.memorySize;
    return size;
}

} // namespace Modules::Sound
