#include "game/Levels.h"

#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "sdk/sound/SoundManager.h"
#include "serializer/DataClasses.h"

using namespace Puzzle::Match3;
using Engine::App;
using Modules::Sound::AudioSourceWrapper;
using Modules::Sound::SoundManager;

namespace {

Puzzle::DataSerializer LevelReader() {
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }();
    return Puzzle::DataSerializer(classes);
}

/// What templates and settings can be loaded from then on.
Engine::Content& Prepared(Engine::Content& content) {
    Match3Service::Register(content);
    return content;
}

} // namespace

Levels::Levels()
    : rules(ConstructRules(std::make_shared<RulesSettings>())),
      levels(std::make_shared<FileBasedRepositoryBackend>(App().settings.contentFolder + "/levels", false),
             LevelReader()),
      host(Prepared(App().content).Load<MetaGameSettings>("match3/MetaGameSettings")),
      sounds(std::make_unique<SoundManager>(App().content.Load<AudioSourceWrapper>("SoundSource").get(), 24, true)),
      feedback(*sounds, App().content.Load<FeedbackTable>("match3/FeedbackTable")) {
    host.SetupLevelRepository(levels, "main");
    feedback.SetEffectsOn(!host.IsSFXMuted());
    feedback.SetMusicOn(!host.IsMusicMuted());
    feedback.SetVibrationOn(host.IsHapticEnable());
}

Levels::~Levels() = default;

void Levels::Play(std::function<void()> closed) {
    service = std::make_unique<Match3Service>(Match3Host{host, levels, *this, assets, texts, feedback});
    sessions = std::make_unique<Match3SessionController>(*service);
    closing = sessions->OnStopSession.Subscribe([this, closed = std::move(closed)] {
        service.reset();
        closed();
    });
    sessions->LaunchStartLevelSession(std::make_shared<Match3GameSessionData>(host.CurrentLevelData().LevelUid, true));
}
