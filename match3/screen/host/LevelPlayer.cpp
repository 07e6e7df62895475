/*
 * Opens the level files, builds the rules and runs the service and session controller that play
 * levels for a host. Prepare() can build these ahead over several frames; Begin(), which Play()
 * goes through, takes over what is prepared or builds it itself, then creates the controller and
 * launches the first session. A non-null `preparedRules` marks a preparation that has not been
 * played yet, so clearing it also stops the coroutine at its next check. ApplyUpdates() does
 * nothing while `service` exists, so levels must be ended before downloaded ones are taken over.
 */
#include "match3/screen/host/LevelPlayer.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/time/FramePatience.h"
#include "match3/rules/composition/Rules.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/RulesFactory.h"
#include "match3/session/levels/FileSystemDB.h"
#include "match3/session/levels/LevelsFolder.h"
#include "match3/session/levels/UpdatedLevelsBackend.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/data/LevelData.h"
#include "serializer/DataClasses.h"

#include <stdexcept>
#include <utility>

namespace Puzzle::Match3 {

DataSerializer LevelReader() {
    // Built once, on the first call; later calls hand the same table to each new serializer.
    static const auto classes = [] {
        OrderedSerializer::DataClasses result;
        AddMatch3Classes(result);
        return result;
    }();
    return DataSerializer(classes);
}

namespace {

constexpr const char* FeedbackAddress = "match3/FeedbackTable";

/// Whether this version of the game can read the whole file of a level.
bool CanRead(std::string_view level) {
    // Errors arrive through the callback, so one reported exception is enough to refuse the level,
    // even if the serializer still returns partly filled data.
    bool isComplete = true;
    const auto data = LevelReader().Deserialize<LevelData>(
        std::span(reinterpret_cast<const std::uint8_t*>(level.data()), level.size()),
        [&](const std::exception&) { isComplete = false; });
    return isComplete && data && data->GameData && data->GameData->BoardData;
}

std::shared_ptr<UpdatedLevelsBackend> OpenGameLevels() {
    auto backend = std::make_shared<UpdatedLevelsBackend>(
        HierarchicalDB::OpenFolder(Engine::App().settings.contentFolder + "/levels"), CanRead);
    backend->DeveloperFolder = FindLevelRepositoryFolder().value_or(""); // folder that a developer has chosen
    return backend;
}

/// Controller for hosts that hide the screen themselves: starts and leaves levels without a transition session.
class HostedSessions final : public Match3SessionController {
public:
    using Match3SessionController::Match3SessionController;
    void LaunchTransitionInSession(Data data) override { LaunchLevel(*this, std::move(data)); }
    // Without a transition the level counts as left at once: the signal runs the handler that
    // Begin() has subscribed.
    void LaunchTransitionOutSession(Data) override { OnStopSession.Raise(); }
};

} // namespace

// Members are initialized in the order of their declaration, not of this list: `settings` must
// stay declared before `previewRules`, and `backend` before `levels`, because the later one is
// built from the earlier.
LevelPlayer::LevelPlayer(Modules::Sound::SoundManager& sounds, Covers covers)
    : settings(RulesFactory::LoadSettings(Engine::App().content)), previewRules(Rules()), backend(OpenGameLevels()),
      levels(backend, LevelReader()), sounds(sounds), covers(covers) {
    texts.LocalizationFail
        .Subscribe([](const LocalizationId& id) { Engine::Log::Warning("There is no text " + id.Id); })
        .Release();
}

LevelPlayer::~LevelPlayer() { End(); }

void LevelPlayer::LookForUpdates(LevelsSource source) {
    if (FindLevelRepositoryFolder()) return; // the developer's own levels are never updated
    // Replaces any test the caller has set, so downloads are judged by the same function as the
    // levels opened in OpenGameLevels().
    source.canRead = CanRead;
    backend->Updates = std::make_unique<Match3LevelManager>(Engine::App(), source, source.host.empty());
    updated = backend->Updates->DownloadFinished.Subscribe([this] { ApplyUpdates(); });
    ReloadLevels(); // an earlier run may have downloaded some
}

void LevelPlayer::ApplyUpdates() {
    // The order of the tests matters: PrepareCache() must not run while a level is open. A
    // download that finishes during a level is not lost, because EndAndApplyUpdates() calls this
    // again after the service is gone.
    if (backend->Updates && !service && backend->Updates->PrepareCache()) ReloadLevels();
}

void LevelPlayer::UseEditorLevels(const std::string& folder) {
    backend->DeveloperFolder = folder;
    ReloadLevels();
}

void LevelPlayer::ReloadLevels() {
    levels.Refresh();
    LevelsChanged.Raise();
}

std::shared_ptr<const GameRules> LevelPlayer::Rules() const { return ConstructRules(settings); }

void LevelPlayer::UseRules(const std::string& id) {
    auto newSettings = RulesFactory::LoadSettings(Engine::App().content, id);
    if (!newSettings) return Engine::Log::Error("There are no rules " + id);
    settings = std::move(newSettings);
    // Without this, Preview() would go on reading goals by the old rules. A level that is already
    // prepared keeps the rules it was prepared with.
    previewRules = Rules();
}

std::unique_ptr<const Game> LevelPlayer::Preview(const std::string& levelUid) const {
    const Level* found = levels.TryFindLevel(levelUid);
    const auto data = found ? found->Data() : nullptr;
    if (!data) throw std::invalid_argument("There is no level " + levelUid);
    // During a preparation this takes the same rules that GetRules() hands out, so what is warmed
    // up matches the level that will be played.
    return std::make_unique<Game>(preparedRules ? preparedRules : previewRules, data);
}

Engine::Routine LevelPlayer::Prepare(IBrixMetaGame& host) {
    // Waits for the table before the old level is ended, because Open() loads the same address in
    // a single step.
    co_await Engine::App().content.StartLoading<FeedbackTable>(FeedbackAddress);
    EndAndApplyUpdates();
    // Read after EndAndApplyUpdates(): updated levels may have changed which one is current.
    const LevelMetaData level = host.CurrentLevelData();
    // Tested before Open(), so that a missing level leaves `service` null instead of a half
    // prepared one.
    if (!levels.TryFindLevel(level.LevelUid)) {
        Engine::Log::Warning("Can't prepare level with number " + std::to_string(level.LevelNumber));
        throw std::invalid_argument("There is no level " + level.LevelUid);
    }
    Open(host);
    service->ShowBackground(); // the previous screen may be gone already
    // From here on, each wait must be followed by a test of `preparedRules`: Stop() also destroys
    // the service that the next steps use.
    preparedRules = Rules();
    co_await Engine::NextFrame();  // each step takes a large part of a frame
    if (!preparedRules) co_return; // Play() or Stop() was called meanwhile
    auto game = Preview(level.LevelUid);
    service->Prewarm(game->Board());
    co_await Engine::NextFrame();
    if (!preparedRules) co_return;
    TilemapController::LoadTilesOf(service->gameView.Object());
    // Spreads the loading over frames. The share is tested before each component, so one template
    // may exceed it and the next then waits for a new frame with a new share. The components stay
    // valid meanwhile, as the coroutine itself owns `game`.
    Engine::FrameShare share;
    for (const IBoardComponent* component : game->Board().Components()) {
        if (share.IsUsedUp()) {
            co_await Engine::NextFrame();
            if (!preparedRules) co_return;
            share = {};
        }
        if (const auto* view = service->viewFactory.GetEntityTemplate(component->TypeId()))
            TilemapController::LoadTilesOf(*view);
    }
    co_await Engine::NextFrame();
    if (!preparedRules) co_return;
    service->viewFactory.SetupPrebuild(game->Rules());
    game.reset();
    co_await Engine::NextFrame();
}

void LevelPlayer::Play(IBrixMetaGame& host, bool showsStartWindow, std::function<void()> onLeave) {
    // Capturing by reference is fine because Begin() calls the function before it returns. The
    // current level is read inside it, after updates have been applied.
    Begin(host, std::move(onLeave), [&](auto&, IMatch3SessionsController& controller) {
        const auto level = ConstructSessionData(host.CurrentLevelData().LevelUid, Tools != nullptr);
        if (showsStartWindow)
            controller.LaunchStartLevelSession(level);
        else
            controller.LaunchTransitionInSession(level);
    });
}

void LevelPlayer::Begin(IBrixMetaGame& host, std::function<void()> onLeave,
                        const std::function<void(Match3Service&, IMatch3SessionsController&)>& launch) {
    // Rules that are still set mean that Prepare() has opened a service, which is used as it is,
    // even if later steps of the loading are missing.
    if (!preparedRules) {
        EndAndApplyUpdates();
        Open(host);
    }
    if (covers == Covers::ByLevelPlayer && !Tools) // with developer tools, levels start at once
        sessions = std::make_unique<Match3SessionController>(*service);
    else
        sessions = std::make_unique<HostedSessions>(*service);
    stopSubscription = sessions->OnStopSession.Subscribe([this, onLeave = std::move(onLeave)] {
        if (!ReturnToEditor || !ReturnToEditor(*service, *sessions)) onLeave();
    });
    launch(*service, *sessions);
    // Cleared after the launch, not before, so that a game built during the launch still gets
    // these rules from GetRules(). Later levels get newly built ones.
    preparedRules = nullptr;
}

void LevelPlayer::EndAndApplyUpdates() {
    End();
    ApplyUpdates();
}

void LevelPlayer::Open(IBrixMetaGame& host) {
    // Feedback comes first because the service receives a reference to it. The host reports what
    // is muted, the feedback wants what is on, hence the negations.
    feedback.emplace(sounds, Engine::App().content.Load<FeedbackTable>(FeedbackAddress));
    feedback->SetEffectsOn(!host.IsSFXMuted());
    feedback->SetMusicOn(!host.IsMusicMuted());
    feedback->SetVibrationOn(host.IsHapticEnable());
    feedback->CanVibrate = host.IsHapticAvailable();
    service = std::make_unique<Match3Service>(Match3Host{host, levels, *this, assets, texts, *feedback, Tools});
}

int LevelPlayer::CurrentDifficulty() const { return CurrentGame() ? CurrentGame()->Difficulty() : 0; }

void LevelPlayer::Stop() {
    EndAndApplyUpdates();
    // Writes downloaded levels to disk now that no level is being played.
    if (backend->Updates) backend->Updates->SerializeCache();
}

void LevelPlayer::RemoveLastLevel() {
    stopSubscription = {}; // `onLeave` has been called already
    if (sessions) sessions->StopCurrentSession();
}

std::string LevelPlayer::LevelsVersion() const { return backend->Updates ? backend->Updates->Version() : ""; }

// Takes things down in the reverse order of use: the controller works on the service, and the
// service on the feedback. Unsubscribing first keeps `onLeave` from being called by the teardown.
// Calling this with nothing open changes nothing.
void LevelPlayer::End() {
    preparedRules = nullptr;
    stopSubscription = {};
    sessions.reset();
    service.reset();
    feedback.reset();
}

} // namespace Puzzle::Match3
