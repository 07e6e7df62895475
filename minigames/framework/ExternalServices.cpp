#include "minigames/framework/ExternalServices.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "sdk/sound/SoundConfig.h"

#include <algorithm>

namespace QuonMinigames {

using Modules::Sound::SoundConfig;
using Modules::Sound::SoundHandle;
using Modules::Sound::SoundProperties;

/// Returns the settings of a sound: those of a loaded list of sounds, else the default ones. Null without such a sound.
static std::shared_ptr<SoundConfig> ConfigFor(const Modules::Sound::SoundManager& sounds, std::string_view sound) {
    if (const auto listed = sounds.FindConfig(std::string(sound))) return std::make_shared<SoundConfig>(*listed);
    const auto clip = sound.empty() ? nullptr : Engine::App().content.Load<Engine::SoundClip>(sound);
    return clip ? std::make_shared<SoundConfig>(clip) : nullptr;
}

SoundHandle ExternalServices::PlayMusic(std::string_view sound) const {
    const auto config = SoundManager ? ConfigFor(*SoundManager, sound) : nullptr;
    if (!config) return {};
    config->Override(&SoundProperties::soundType, Modules::Sound::SoundType::Music);
    config->Override(&SoundProperties::canBeStoppedAutomatically, false);
    config->Override(&SoundProperties::loop, true);
    config->Override(&SoundProperties::priority, 0);
    return SoundManager->Play(config);
}

SoundHandle ExternalServices::Play(std::string_view sound, bool loops, float pitch) const {
    const auto config = SoundManager ? ConfigFor(*SoundManager, sound) : nullptr;
    if (!config) return {};
    const SoundProperties defaults = config->Properties();
    config->Override(&SoundProperties::loop, loops || defaults.loop);
    config->Override(&SoundProperties::pitch, pitch * defaults.pitch);
    return SoundManager->Play(config);
}

void ExternalServices::PlayVaried(std::string_view sound) const {
    Play(sound, false, Engine::App().random.Float(0.9f, 1.12f));
}

void ExternalServices::PlayNth(std::string_view sound, int index) const {
    constexpr float notes[] = {1, 9 / 8.0f, 5 / 4.0f, 3 / 2.0f, 5 / 3.0f};
    Play(sound, false, notes[std::size_t(std::max(index, 0)) % std::size(notes)]);
}

void ExternalServices::PlayNth(const std::vector<std::string>& sounds, int index) const {
    if (std::size_t(index) < sounds.size()) Play(sounds[std::size_t(index)]);
}

void ExternalServices::Stop(Modules::Sound::SoundHandle& sound) const {
    if (SoundManager && sound) SoundManager->Stop(sound);
    sound = {};
}

void ExternalServices::Pause(const Modules::Sound::SoundHandle& sound, bool isPaused) const {
    constexpr const char* reason = "craft";
    if (!SoundManager || !sound) return;
    if (isPaused)
        SoundManager->Pause(sound, reason);
    else
        SoundManager->Unpause(sound, reason);
}

std::string TextOf(const std::string& term) {
    const std::string* text = Engine::App().languages.Find(term);
    return text ? *text : term;
}

std::string ChectPastingValues(std::string text, std::initializer_list<Base::TextArgument> values) {
    if (values.size() == 0) return text;
    std::size_t open = text.find('{');
    for (int index = 0; open != std::string::npos; ++index) {
        const std::size_t close = text.find('}', open);
        if (close == std::string::npos) break;
        text.replace(open + 1, close - open - 1, std::to_string(index));
        open = text.find('{', open + 2);
    }
    return Base::FormatList(text, values);
}

void LogEvent(const std::string& name, const EventData&) { Engine::Log::Message("Analytics event: " + name); }

MinigameAnalyticsHelper::MinigameAnalyticsHelper(std::string minigameId, const ExternalServices& services)
    : minigameId(std::move(minigameId)), services(services), startedAt(Engine::App().clock.UtcNow()) {}

std::int64_t MinigameAnalyticsHelper::TimeFromStartMS() const {
    return (Engine::App().clock.UtcNow() - startedAt).Ticks() / Base::TimeSpan::TicksPerMillisecond;
}

EventData MinigameAnalyticsHelper::CommonData() const {
    return {{"location_id", services.LocaionId},
            {"quon_id", minigameId},
            {"event_location", std::to_string(services.EventLocation)},
            {"show_count", std::to_string(services.ShowCount)},
            {"time_from_start_ms", std::to_string(TimeFromStartMS())}};
}

void MinigameAnalyticsHelper::OnSceneChanged(const std::string& stateFrom, const std::string& stateTo) {
    EventData data = CommonData();
    data.insert(data.end(), {{"from_screen", stateFrom},
                             {"to_screen", stateTo},
                             {"total_clicks", std::to_string(totalClicks)},
                             {"undo_clicks", std::to_string(undoClicks)}});
    ResetCounting();
    services.SendEvent("quon_change_scene", data);
}

void MinigameAnalyticsHelper::OnMinigameFinished(bool targetsCompleted, bool isCompleted) {
    EventData data = CommonData();
    data.insert(data.end(), {{"lvl_result", targetsCompleted ? "1" : "0"}, {"status", isCompleted ? "ok" : "cancel"}});
    services.SendEvent("quon_finish", data);
}

void MinigameAnalyticsHelper::SendEvent(const std::string& id, EventData data) const {
    std::erase_if(data, [](const auto& pair) { return pair.first == "quon_id"; });
    data.emplace_back("quon_id", minigameId);
    services.SendEvent(id, data);
}

} // namespace QuonMinigames
