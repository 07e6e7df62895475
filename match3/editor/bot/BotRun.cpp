#include "match3/editor/bot/BotRun.h"

#include "base/Parallel.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/editor/LevelEditor.h"
#include "match3/editor/bot/Bot.h"
#include "match3/rules/composition/Rules.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/Match3Events.h"
#include "match3/session/RulesFactory.h"
#include "match3/session/TutorialCheats.h"
#include "match3/session/levels/FileSystemDB.h"
#include "match3/session/levels/LevelsFolder.h"
#include "match3/session/levels/UpdatedLevelsBackend.h"
#include "match3/tools/ToolWindow.h"
#include "puzzle/data/LevelData.h"

#include <optional>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

/// Bot that plays the level of its session. The component is destroyed with the level.
class BotPlayer final : public Engine::Component {
public:
    using Ended = std::function<void(const BotAttemptResult&)>;

    void Init(const PlayedLevel& level, Base::Signal<>& ticked, Ended newEnded) {
        ended = std::move(newEnded);
        bot.emplace(
            level.game, [&session = level.session](auto command) { session.Action(std::move(command)); },
            Base::FreshSeed());
        connections += ticked.Subscribe([this] { bot->Tick(); });
        pauseButton = &AddToolButton("Pause", {-150, 960}, [this] { Pause(true); });
        continueButton = &AddToolButton("Continue", {-150, 960}, [this] { Pause(false); });
        Pause(false);
    }

protected:
    void Update() override {
        // Not in the callback of the tick: the next level must not begin inside a tick of this one.
        if (bot->Result() && ended) std::exchange(ended, nullptr)(*bot->Result());
    }
    void Disabled() override {
        for (auto* button : {&pauseButton, &continueButton})
            if (*button) (*button)->Destroy();
    }

private:
    void Pause(bool isPaused) {
        bot->IsPaused = isPaused;
        pauseButton->SetActive(!isPaused);
        continueButton->SetActive(isPaused);
    }

    std::optional<Bot> bot;
    Ended ended;
    Engine::Ref<Engine::SceneObject> pauseButton, continueButton;
};

/// Returns the next level of the chain or, after the last one, the first level of the next chain. Skips the chain of
/// deleted levels, unless `uid` is one of them. Empty if there is no next level.
std::string LevelAfter(const LevelRepository& levels, const std::string& uid) {
    bool isPassed = false;
    for (auto& chain : levels.Chains()) {
        if (isPassed && chain->Name() == LevelEditor::TrashChain) continue;
        for (const Level& level : chain->Levels()) {
            if (isPassed) return level.Uid();
            isPassed = level.Uid() == uid;
        }
    }
    return "";
}

} // namespace

BotRun::BotRun(DeveloperTools& tools) : tools(tools) {
    tools.Extras.push_back({"Bot", [this](const PlayedLevel& level) { Toggle(level); }});
    levelStart = tools.Shown.Subscribe([this](const PlayedLevel& level) {
        if (std::exchange(playsNextLevel, false))
            Play(level);
        else
            processes.clear(); // the developer has started another level
    });
}

void BotRun::Toggle(const PlayedLevel& level) {
    if (!processes.empty()) {
        if (auto* player = level.session.Object().Get<BotPlayer>()) player->Destroy();
        return processes.clear();
    }
    attempts = 0;
    Engine::App().The<TutorialCheats>().IsEnabled = false;
    processes.push_back(std::make_unique<CsvBotAttemptProcess>(Engine::App().settings.dataFolder + "/bot"));
    processes.push_back(std::make_unique<DebugLogBotAttemptProcess>());
    Play(level);
}

void BotRun::Play(const PlayedLevel& level) {
    Engine::App().clock.SetScale(1);
    level.session.Object().Add<BotPlayer>().Init(level, tools.Ticked,
                                                 [this, level](const BotAttemptResult& result) { End(level, result); });
}

void BotRun::End(const PlayedLevel& level, BotAttemptResult result) {
    IBrixMetaGame& host = level.service.host.metaGame;
    result.Level = NameOfLevel(level.levelUid);
    result.LevelIndex = level.sessions.GetLevelIndexByLevelUid(level.levelUid);
    result.Attempt = ++attempts;
    for (auto& process : processes) process->Process(result);

    // Either the same level again, which may have no file, or the next one.
    std::shared_ptr<IMatch3SessionData> next = level.session.SessionData();
    if (!result.Win && attempts < Engine::App().preferences.GetInteger(MaxAttemptsKey, MaxAttempts)) {
        host.Notify(LevelLoseEvent());
    } else {
        attempts = 0;
        host.Notify(LevelWinEvent());
        if (const std::string nextUid = LevelAfter(level.service.host.levels, level.levelUid); !nextUid.empty()) {
            const auto& played = dynamic_cast<Match3GameSessionArgs&>(next->SessionArgs());
            const auto data = std::make_shared<Match3CheatGameSessionData>(nextUid, true);
            data->SessionArgs().trialEnded = played.trialEnded; // a trial stays one
            host.SetCurrentLevel(nextUid);
            next = data;
        } else {
            Engine::Log::Warning("can't find " + level.levelUid + " level in repository");
        }
    }
    playsNextLevel = true;
    try {
        level.sessions.LaunchGameplayCheatSession(next);
    } catch (...) {
        playsNextLevel = false;
        throw;
    }
}

std::string PlayLevels(const std::string& levelOrChain, int attempts, const std::string& reportFolder,
                       std::size_t threads) {
    const auto backend = std::make_shared<UpdatedLevelsBackend>(
        HierarchicalDB::OpenFolder(Engine::App().settings.contentFolder + "/levels"));
    backend->DeveloperFolder = EditorFolder();
    const LevelRepository levels(backend, LevelReader());
    const std::string chainName = levelOrChain.substr(0, levelOrChain.find('/'));
    LevelChain* chain = levels.TryGetChain(chainName);
    const auto rules = ConstructRules(RulesFactory::LoadSettings(Engine::App().content));
    CsvBotAttemptProcess attemptsFile(reportFolder);
    std::string report;
    int index = 0;
    for (const Level& level : chain ? chain->Levels() : std::vector<Level>()) {
        ++index;
        if (levelOrChain != chainName && levelOrChain != level.Uid() && levelOrChain + ".bytes" != level.Uid())
            continue;
        const std::shared_ptr<const LevelData> data = TryRead(level);
        if (!data) {
            report += level.Uid() + " cannot be read\n";
            continue;
        }
        const auto play = [&](BotHand hand) {
            std::vector<BotAttemptResult> results(static_cast<std::size_t>(attempts));
            Base::InParallel(
                results.size(),
                [&](std::size_t i) {
                    results[i] = PlayAttempt(rules, data, static_cast<std::uint32_t>(i + 1), {.Hand = hand});
                },
                threads);
            BotSummary summary;
            for (int attempt = 1; BotAttemptResult & result : results) {
                result.Level = level.Uid();
                result.LevelIndex = index;
                result.Attempt = attempt++;
                if (hand == BotHand::Bot) attemptsFile.Add(result);
                summary.Process(result);
            }
            return summary;
        };
        report += Compare(play(BotHand::Bot), play(BotHand::Casual), play(BotHand::Beginner)) + "\n";
    }
    if (report.empty()) throw std::invalid_argument("There is no level " + levelOrChain);
    return report + "Table of all attempts: " + attemptsFile.File();
}

} // namespace Puzzle::Match3
