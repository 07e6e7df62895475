/*
 * Plays UI and room sounds, voices and music through the shared sound manager, and keeps handles
 * of the current voice and music so that the next one can replace them. Whether the music is
 * muffled is a flag apart from the track: it picks the mixer snapshot both when it changes and
 * when new music starts. Events of tabs, windows and popups make the second class work out that
 * flag anew.
 */
#include "meta/GameSounds.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/sound/SoundSource.h"
#include "engine/sound/Sounds.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;

// Only lists that came through Add() are remembered here. Whoever calls AddSoundList() must remove
// that list itself.
GameSounds::~GameSounds() {
    for (const auto& list : addedLists) sounds.RemoveDictionary(list);
}

void GameSounds::Add(const SoundConfigData& config) {
    for (const auto& list : {config.uiSounds, config.roomsSounds, config.featuresSounds}) {
        if (!list) continue;
        sounds.AddDictionary(list);
        addedLists.push_back(list);
    }
}

void GameSounds::Play(const std::string& sound, std::function<void()> onFinish) {
    if (sound.empty()) return;
    sounds.Play(sound, {}, [onFinish = std::move(onFinish)](auto&) {
        if (onFinish) onFinish();
    });
}

// The member pointer picks the list and, in IsEnabled(), its switch. If the occasion is disabled
// or yields no sound, a voice that is still speaking goes on.
void GameSounds::PlayVoiceOver(std::vector<std::string> VoiceOverConfig::*occasion) {
    const auto config = App().content.Load<VoiceOverConfig>("meta/VoiceOvers");
    if (!config || !config->IsEnabled(occasion)) return;
    const std::string sound = App().random.Pick((*config).*occasion);
    if (sound.empty()) return;
    sounds.Stop(voice);
    voice = sounds.Play(sound);
}

void GameSounds::PlayMusic(const std::string& sound, float transitionTime) {
    // The handle is cleared before anything else, so an empty name simply stops the music and
    // leaves no stale handle.
    if (const auto old = std::exchange(music, {})) sounds.Stop(old);
    if (sound.empty()) return;
    music = sounds.Play(sound);
    if (!music) return Engine::Log::Error("Failed to play: " + sound + "!!! audioSource is NULL!");
    music->Source().group = "Music1";
    MoveMixer(transitionTime);
}

void GameSounds::Lowpass(bool enable) {
    // Calls that change nothing don't restart the transition, so Refresh() may run after every
    // event.
    if (std::exchange(lowpass, enable) != enable) MoveMixer(transitionLowpassTime);
}

void GameSounds::MoveMixer(float seconds) const {
    App().sounds.FadeToSnapshot(lowpass ? "Music1Lowpass" : "Music1", seconds);
}

// --- MetaLowpassManager

MetaLowpassManager::MetaLowpassManager(std::shared_ptr<const MetaLowpassSettings> newSettings, const UiManager& ui,
                                       GameSounds& sounds)
    : settings(std::move(newSettings)), ui(ui), sounds(sounds) {
    // Without settings nothing is subscribed, so Refresh(), which dereferences them, is never
    // reached.
    if (!settings) return;
    sounds.SetTransitionLowpassTime(settings->TransitionDuration);
    events += ui.Tabs->OnChangedTab.Subscribe([this](int) { Refresh(); });
    for (auto* frames : {ui.Windows.get(), ui.Popups.get()})
        for (auto* signal : {&frames->OnFrameShowed, &frames->OnFrameHided})
            events += signal->Subscribe([this](const std::string&) { Refresh(); });
}

void MetaLowpassManager::Refresh() const {
    const auto isListed = [](const std::vector<std::string>& list, const BaseFrame* frame) {
        return frame && std::ranges::find(list, frame->Type()) != list.end();
    };
    sounds.Lowpass(isListed(settings->LowpassTabs, ui.Tabs->Served()) ||
                   isListed(settings->LowpassWindows, ui.Windows->Served()) ||
                   isListed(settings->LowpassWindows, ui.Popups->Served()));
}

} // namespace Dodi
