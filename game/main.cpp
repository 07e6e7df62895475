#include "app/configs/Environment.h"
#include "base/Find.h"
#include "developer/DeveloperPanel.h"
#include "developer/ScriptCommands.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/files/FolderLock.h"
#include "engine/files/FolderWatch.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Hand.h"
#include "engine/net/NetworkWatch.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "features/Features.h"
#include "game/CommandLine.h"
#include "game/Crafts.h"
#include "game/Levels.h"
#include "game/MergeTable.h"
#include "match3/editor/bot/BotRun.h"
#include "match3/session/RulesFactory.h"
#include "match3/session/SimulationLog.h"
#include "meta/MainManager.h"
#include "minigames/RegisterMinigames.h"
#include "minigames/sculpting/StoneConfigPreparer.h"
#include "sdk/RegisterSdk.h"
#include "sdk/log/BuildInfo.h"
#include "sdk/metrics/Profiling.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "sdk/sound/SoundDecorator.h"
#include "sdk/sound/SoundManager.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <ranges>
#include <stdexcept>

using namespace Engine;
using Modules::Sound::SoundDecorator;
using Modules::Sound::SoundManager;

namespace {

/// Returns the folder of the built content: beside the program, or one folder above it.
std::string FindContent() {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    for (const auto& folder : {program / "content", program.parent_path() / "content"})
        if (exists(folder)) return folder.string();
    throw std::runtime_error("The game's content is missing beside " + program.string() + "; ./run builds it");
}

void SavePicture(const GraphicsDevice& device, const std::string& path) {
    if (Files::Write(path, ToPng(*device.Read())) != FileResult::Done)
        throw std::runtime_error(path + " cannot be written");
    std::printf("Saved %s\n", path.c_str());
}

/// Lets the bot play levels, without a window.
void RunBot(const CommandLine::BotRun& run) {
    Application app({.contentFolder = FindContent()});
    app.The<Puzzle::Match3::SimulationLog>().LeaveOutMessages();
    app.content.configs.Add<Puzzle::Match3::RulesFactory>();
    std::puts(Puzzle::Match3::PlayLevels(run.level, run.attempts, app.settings.dataFolder + "/bot").c_str());
}

void MakeStone(const CommandLine::ModelledStone& stone) {
    Application app({.contentFolder = FindContent()});
    app.scenes.Create("Stone");
    QuonMinigames::RegisterMinigames(app.content);
    QuonMinigames::DigIt::StoneConfigPreparer().PrepareMeshFilters(stone.model, stone.config);
}

/// Applies --developer and --environment, which only developers' builds accept.
void SetEnvironment(const CommandLine& line) {
    if (!line.developer && line.environment.empty()) return;
    if (!Modules::General::BuildInfo::IsDebugBuild)
        throw std::invalid_argument(
            "--developer and --environment need a developers' build: use build/check/game, which ./test builds");
    auto& settings = Dodi::EnvironmentSettings::Instance();
    if (line.developer) settings.isCheatPanelEnabled = settings.isDebuggerConsoleEnabled = true;
    if (line.environment.empty()) return;
    const auto type = Base::ValueOf<Dodi::EnvironmentType>(line.environment);
    if (!type) throw std::invalid_argument("There is no environment " + line.environment);
    settings.environmentType = *type;
}

/// Returns how wide the picture may be, as a fraction of its height: as on a tablet, because the room covers the screen
/// and would lose most of its height on a wider one. A wider `--size` is respected, and the editor fills the window.
float MaxAspect(const CommandLine& line) {
    constexpr float tablet = 0.75f;
    return line.editor ? 0 : std::max(tablet, float(line.width) / float(line.height));
}

/// Returns the frame after which the game ends; 0 = none, so that it ends when the player leaves or, without a display,
/// when the script has ended.
std::int64_t LastFrame(const CommandLine& line, bool isHidden) {
    std::int64_t lastFrame = line.frames;
    for (auto& saved : line.savedFrames)
        if (isHidden || line.frames) lastFrame = std::max(lastFrame, saved.frame);
    if (isHidden && !lastFrame && line.script.empty())
        throw std::runtime_error("There is no display. Save pictures instead, e.g. with --save-frame 60 picture.png");
    return lastFrame;
}

/// What runs in this process: the whole game, or one part of it alone.
struct RunningParts {
    std::optional<Levels> levels;
    std::optional<Crafts> crafts;
    std::optional<MergeTable> merge;
    std::optional<DeveloperPanel> developers; // must outlive the game, which uses its tools for levels
    std::optional<Dodi::MainManager> game;

    RunningParts(const CommandLine& line, SoundManager& sounds) {
        if (!line.craft.empty())
            crafts.emplace(sounds).Play(line.craft);
        else if (line.onlyMerge)
            merge.emplace(sounds).Play();
        else if (line.editor)
            levels.emplace(sounds, true).Edit(line.levelsFolder);
        else if (line.onlyLevels)
            levels.emplace(sounds, line.cheats, line.firstLevel).Play();
        else
            game.emplace(sounds, Dodi::AllFeatures()).Start();
        if (game && DeveloperPanel::IsWanted()) developers.emplace(*game);
    }
};

/// Repeats the errors of a script's run at its end, because the log has hundreds of other lines.
class ErrorSummary {
public:
    ~ErrorSummary() {
        if (!errors.empty()) std::fprintf(stderr, "\nErrors and exceptions in this run:\n");
        for (const std::string& error : errors | std::views::take(20)) std::fprintf(stderr, "  %s\n", error.c_str());
        if (errors.size() > 20) std::fprintf(stderr, "  and %zu more\n", errors.size() - 20);
    }

private:
    void Add(LogKind kind, const std::string& text, const std::string& where) {
        if (kind != LogKind::Error && kind != LogKind::Exception) return;
        const std::string error = where.empty() ? text : text + ", in " + where;
        if (!Base::Contains(errors, error)) errors.push_back(error);
    }

    std::vector<std::string> errors; // each one once
    Base::Connection written =
        Log::Written().Subscribe([this](auto kind, auto& text, auto& where) { Add(kind, text, where); });
};

/// Runs the main loop until the player leaves, the last frame was shown or, without a display, the script has ended.
/// `saveLock` receives the links of further starts of the game; null when only a part of the game is played.
void PlayFrames(const CommandLine& line, std::int64_t lastFrame, Window& window, Hand& hand, FolderLock* saveLock) {
    Application& app = App();
    bool isPaused = false;
    Base::Connections pauses;
    pauses += app.Paused.Subscribe([&] { isPaused = true; });
    pauses += app.Resumed.Subscribe([&] { isPaused = false; });
    for (std::int64_t frame = 1; !lastFrame || frame <= lastFrame; ++frame) {
        const auto isCurrent = [&](const CommandLine::SavedFrame& saved) { return saved.frame == frame; };
        window.ReadEvents();
        if (app.IsQuitting()) break; // before the wait below: a game that ends is paused, too
        if (const auto link = saveLock ? saveLock->TakeMessage() : std::nullopt) {
            window.Raise();
            if (!link->empty()) app.OpenedByLink.Raise(*link);
        }
        if (isPaused) {
            window.Wait(10);
            continue;
        }
        if (window.IsHidden()) {
            app.drawing.isOn = std::ranges::any_of(line.savedFrames, isCurrent);
            app.RunFrame(1 / 60.0);
        } else {
            app.RunFrame();
        }
        for (auto& saved : line.savedFrames)
            if (isCurrent(saved)) SavePicture(window.Device(), saved.path);
        window.Show();
        if (!hand.Error().empty()) throw std::runtime_error(hand.Error());
        if (window.IsHidden() && !lastFrame && !hand.IsBusy()) break;
    }
}

void Run(const CommandLine& line) {
    const auto script = line.script.empty() ? "" : Files::Read(line.script);
    if (!script) throw std::runtime_error(line.script + " cannot be read");
    const ApplicationSettings settings{.contentFolder = FindContent(), .audible = Window::HasDisplay()};
    std::optional<FolderLock> saveLock;
    if (line.IsWholeGame()) {
        if (!saveLock.emplace(settings.dataFolder).IsOurs()) {
            saveLock->LeaveMessage(line.link); // the game that runs already opens the link and comes to the front
            return (void)std::puts("The game is running already.");
        }
        saveLock->TakeMessage(); // was meant for a game that has ended
    }
    Application app(settings);
    std::optional<ErrorSummary> errors;
    if (!script->empty()) errors.emplace();
    app.haptics.SetAvailable(app.device.platform != PlatformKind::Desktop);
    auto& profiling = Modules::General::Profiling::Instance();
    profiling.LogWithTime("System. AfterAssembliesLoaded");
    app.The<Puzzle::Match3::SimulationLog>();
    Modules::General::ServiceRoot services;
    Modules::General::RegisterSdk(app.content);
    SetEnvironment(line);
    Window window(app,
                  {.width = line.width, .height = line.height, .title = "Renovation", .maxAspect = MaxAspect(line)});

    std::optional<FolderWatch> secondStarts; // wakes the window when the game is started a second time
    if (saveLock) secondStarts.emplace(settings.dataFolder, [&window] { window.Wake(); });

    const std::int64_t lastFrame = LastFrame(line, window.IsHidden());

    // Without a display the network is not watched, so that saved frames look the same on every machine.
    std::optional<NetworkWatch> network;
    if (line.offline)
        app.web.SetReachability(Reachability::None);
    else if (!window.IsHidden())
        network.emplace();

    profiling.LogWithTime("System. BeforeSceneLoad");
    app.scenes.Create("Game");
    app.scenes.Add("EventSystem").Add<EventDispatcher>();
    profiling.LogWithTime("System. AfterSceneLoad");
    Dodi::MainManager::Register(app.content);
    Dodi::RegisterFeatures(app.content);
    app.content.Load<SoundDecorator>("SoundManagerConfig")->InitializeService(services.services, {});
    RunningParts parts(line, Modules::General::Services::GetRequiredService<SoundManager>());
    if (!line.link.empty()) app.OpenedByLink.Raise(line.link);
    Hand hand;
    if (parts.game && Modules::General::BuildInfo::IsDebugBuild)
        AddScriptCommands(hand, *parts.game); // cheats, such as coins
    hand.Follow(*script, line.script);
    PlayFrames(line, lastFrame, window, hand, saveLock ? &*saveLock : nullptr);
    app.Quit();
}

} // namespace

int main(int count, char** arguments) {
    try {
        const CommandLine line = CommandLine::Parse(count, arguments);
        if (line.help)
            std::fputs(CommandLine::Help, stdout);
        else if (line.bot.attempts > 0)
            RunBot(line.bot);
        else if (!line.stone.model.empty())
            MakeStone(line.stone);
        else
            Run(line);
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s\n%s", error.what(), CommandLine::Help);
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
