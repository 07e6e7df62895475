/*
 * Connects a level with its developer tools: a recorder for the game, and a cheats panel with
 * buttons for replays, rules and extras. MakeRecordingController() has to run before "Save the
 * replay" is pressed, because that button uses the writer remembered there. Both replay
 * repositories share one backend, and the platform decides which of them is used.
 */
#include "match3/tools/DeveloperTools.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/composition/Rules.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/tools/CheatsPanel.h"
#include "match3/tools/ReplayList.h"
#include "match3/tools/RulesWindow.h"
#include "match3/tools/TestLevelsConfig.h"
#include "puzzle/game/Game.h"
#include "serializer/DataClasses.h"

#include <utility>

namespace Puzzle::Match3 {

static DataSerializer ReplayReader() {
    // Built on the first call and reused afterwards. It combines the classes of the game with
    // those of replays.
    static const auto classes = [] {
        OrderedSerializer::DataClasses result;
        AddMatch3Classes(result);
        Replays::AddReplayClasses(result);
        return result;
    }();
    return DataSerializer(classes);
}

// Delegates to the private constructor so that a single backend can be handed to both
// repositories.
DeveloperTools::DeveloperTools(const std::string& folder)
    : DeveloperTools(std::make_shared<FileBasedRepositoryBackend>(folder, true, FileDescriptions::ReplayExtension),
                     ReplayReader()) {}

DeveloperTools::DeveloperTools(const std::shared_ptr<IRepositoryBackend>& backend, const DataSerializer& reader)
    : LocalReplays(backend, reader, "local"), RemoteReplays(backend, reader, "remote") {
    Engine::App().content.configs.Add<RulesForm>().Add<TestLevelsConfig>();
}

Replays::ReplayRepository& DeveloperTools::SuitableReplayRepository() {
    return Engine::App().device.platform == Engine::PlatformKind::Desktop ? LocalReplays : RemoteReplays;
}

std::unique_ptr<IGameController> DeveloperTools::MakeRecordingController(Puzzle::Game& game,
                                                                         const std::string& levelUid,
                                                                         Replays::ReplayRepository& replays) {
    // Taking the earlier steps out of `RecordedSoFar` leaves it null, so only this recording
    // continues them and the following one starts empty.
    auto created =
        std::make_unique<Replays::ReplayWriter>(game, replays, levelUid, std::exchange(RecordedSoFar, nullptr));
    // The caller owns the writer; this pointer is valid only as long as that controller lives.
    writer = created.get();
    // Passes ticks on, so subscribers of `Ticked` need not follow each new writer.
    ticks = writer->Ticked.Subscribe([this] { Ticked.Raise(); });
    return created;
}

void DeveloperTools::LevelShown(const PlayedLevel& level) {
    std::vector<ToolWindow::Button> buttons{{"Save the replay", [this] { writer->Save(); }},
                                            {"Replays…", [this, level] {
                                                 level.session.Object().GetOrAdd<ReplayList>().Open(
                                                     SuitableReplayRepository(), level.service, level.sessions);
                                             }}};
    // Rules without such settings get no button.
    if (const RulesSettings* settings = SettingsOf(level.game.Rules()))
        buttons.push_back({"Rules…", [level, settings] { // constant for the rules, but developers may change them
                               level.session.Object().GetOrAdd<RulesWindow>().Open(
                                   *const_cast<RulesSettings*>(settings));
                           }});
    // Extras are copied here, so one that is added later appears only from the next level on.
    for (auto& extra : Extras) buttons.push_back({extra.name, [act = extra.act, level] { act(level); }});
    level.session.Object().Add<CheatsPanel>().Init(level, buttons);
    // Comes last, so subscribers find the panel already set up.
    Shown.Raise(level);
}

} // namespace Puzzle::Match3
