#include "match3/tools/DeveloperTools.h"

#include "base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/tools/CheatsPanel.h"
#include "match3/tools/ReplaySession.h"
#include "match3/tools/ToolWindow.h"
#include "puzzle/game/Game.h"
#include "serializer/DataClasses.h"

#include <filesystem>
#include <optional>

namespace Puzzle::Match3 {

static DataSerializer ReplayReader() {
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        Replays::AddReplayClasses(all);
        return all;
    }();
    return DataSerializer(classes);
}

namespace {

/// Lies over a level, and goes with it.
class ReplayList final : public Engine::Component {
public:
    std::optional<ToolWindow> window;
};

} // namespace

DeveloperTools::DeveloperTools(const std::string& folder)
    : repository(std::make_shared<FileBasedRepositoryBackend>(folder, true, FileDescriptions::ReplayExtension),
                 ReplayReader(), std::filesystem::path(folder).filename().string()) {}

std::unique_ptr<IGameController> DeveloperTools::ControllerOf(Puzzle::Game& game, const std::string& levelUid) {
    auto made = std::make_unique<Replays::ReplayWriter>(game, repository, levelUid);
    writer = made.get();
    return made;
}

void DeveloperTools::LevelShown(const PlayedLevel& level) {
    std::vector<ToolWindow::Button> more{{"Save the replay", [this] { writer->Save(); }},
                                         {"Replays…", [this, level] { ShowReplays(level); }}};
    for (auto& extra : Extras) more.push_back({extra.name, [act = extra.act, level] { act(level); }});
    level.session.Object().Add<CheatsPanel>().Init(level, more);
    events.Clear();
    const auto& state = *level.game.Board().GetComponent<IGameStateBoardComponent>();
    events += state.Win.Subscribe([this](auto) { writer->SaveAsLastReplay(); });
    events += state.Lose.Subscribe([this](auto) { writer->SaveAsLastReplay(); });
    Shown.Raise(level);
}

void DeveloperTools::ShowReplays(const PlayedLevel& level) {
    auto& list = level.session.Object().GetOrAdd<ReplayList>().window;
    list.emplace("Replays", Base::Vector2(0, 100), Base::Vector2(1060, 1500));
    list->AddLine("Выбор реплея (" + repository.UiName + ")");
    list->AddRow({{"Close", [&list] { list->Show(false); }}});
    list->AddSearch("Find", [this, &list, level](const std::string& typed) {
        for (auto& chain : repository.AllChains()) {
            list->AddLine(chain->Name());
            for (auto& item : chain->Items())
                if (item.ItemName.find(typed) != std::string::npos)
                    list->AddRow({{item.ItemName, [this, level, &chain, item] { ShowReplay(level, *chain, item); }}},
                                 70);
        }
    });
    list->Show(true);
}

void DeveloperTools::ShowReplay(const PlayedLevel& level, Replays::ReplayChain& chain,
                                const Replays::ReplayDataContainer& item) {
    auto& list = level.session.Object().GetOrAdd<ReplayList>().window;
    const auto replay = item.Read();
    const auto goBack = [this, level] { ShowReplays(level); };
    list->Clear();
    list->AddLine(item.ItemName);
    if (const auto* head = replay ? replay->ReplayMeta.get() : nullptr)
        for (const std::string& line : {head->OriginalLevelId, head->AppVersion, head->Platform, head->SystemLanguage})
            list->AddLine(line);
    if (replay && replay->CanBePlayed())
        list->AddRow({{"Load", [&list, level, replay] {
                           list->Show(false);
                           level.sessions.LaunchSession<Match3ReplaySession>(
                               level.service, std::make_shared<Match3ReplaySessionData>(replay, 0));
                       }}});
    list->AddRow({{"Delete", [&list, goBack, &chain, name = item.ItemName] {
                       list->Clear();
                       list->AddLine("Delete " + name + "?");
                       list->AddRow({{"Yes",
                                      [goBack, &chain, name] {
                                          chain.Delete(name);
                                          goBack();
                                      }},
                                     {"No", goBack}});
                   }}});
    list->AddRow({{"Back", goBack}});
}

} // namespace Puzzle::Match3
