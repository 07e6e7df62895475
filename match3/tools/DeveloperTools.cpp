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

#include <algorithm>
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

/// The replays of one chain, and what the chosen one is about. It lies over a level, and goes with it.
class ReplayList final : public Engine::Component {
public:
    void Open(Replays::ReplayRepository& replays, const PlayedLevel& played);

private:
    void Fill();
    void Preview(const Replays::ReplayDataContainer& item);
    void AskToDelete(const std::string& item);

    std::optional<ToolWindow> window;
    Replays::ReplayRepository* repository = nullptr;
    std::optional<PlayedLevel> level;
    Replays::ReplayChain* chain = nullptr;
    std::string chosen, typed; // the first one, until the developer chooses
};

constexpr std::size_t PartsAbove = 3; // that stay while the rest changes

void ReplayList::Open(Replays::ReplayRepository& replays, const PlayedLevel& played) {
    repository = &replays;
    level.emplace(played);
    for (auto& one : repository->AllChains())
        if (!chain && one->Name() == Replays::ReplayRepository::LastReplayChainName) chain = one.get();
    typed.clear();
    window.emplace("Replays", Base::Vector2(0, 100), Base::Vector2(1060, 1500));
    window->AddLine("Выбор реплея (" + repository->UiName + ")");
    window->AddRow({{"Close", [this] { window->Show(false); }}});
    window->AddSearch("Find", [this](const std::string& text) {
        typed = text;
        Fill();
    });
    window->Show(true);
}

void ReplayList::Fill() {
    window->Clear(PartsAbove);
    std::vector<ToolWindow::Button> chains;
    for (auto& one : repository->AllChains())
        chains.push_back({.text = one->Name(),
                          .act =
                              [this, next = one.get()] {
                                  chain = next;
                                  chosen.clear();
                                  Fill();
                              },
                          .isMarked = one.get() == chain});
    window->AddRow(chains);
    const auto& items = chain->Items();
    auto shown = std::ranges::find(items, chosen, &Replays::ReplayDataContainer::ItemName);
    if (shown == items.end()) shown = items.begin();
    if (shown == items.end()) return;
    Preview(*shown);
    for (auto& item : items)
        if (item.ItemName.find(typed) != std::string::npos)
            window->AddRow({{.text = item.ItemName,
                             .act =
                                 [this, name = item.ItemName] {
                                     chosen = name;
                                     Fill();
                                 },
                             .isMarked = &item == &*shown}},
                           70);
}

void ReplayList::Preview(const Replays::ReplayDataContainer& item) {
    const auto replay = item.Read();
    window->AddLine(item.ItemName);
    if (const auto* head = replay ? replay->ReplayMeta.get() : nullptr)
        for (const std::string& line : {head->OriginalLevelId, head->AppVersion, head->Platform, head->SystemLanguage})
            window->AddLine(line);
    std::vector<ToolWindow::Button> buttons{{"Delete", [this, name = item.ItemName] { AskToDelete(name); }}};
    if (replay && replay->CanBePlayed())
        buttons.insert(buttons.begin(), {"Load", [this, replay] {
                                             window->Show(false);
                                             level->sessions.LaunchSession<Match3ReplaySession>(
                                                 level->service, std::make_shared<Match3ReplaySessionData>(replay, 0));
                                         }});
    window->AddRow(buttons);
}

void ReplayList::AskToDelete(const std::string& item) {
    window->Clear(PartsAbove);
    window->AddLine("Delete " + item + "?");
    window->AddRow({{"Yes",
                     [this, item] {
                         chain->Delete(item);
                         Fill();
                     }},
                    {"No", [this] { Fill(); }}});
}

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
    std::vector<ToolWindow::Button> more{
        {"Save the replay", [this] { writer->Save(); }},
        {"Replays…", [this, level] { level.session.Object().GetOrAdd<ReplayList>().Open(repository, level); }}};
    for (auto& extra : Extras) more.push_back({extra.name, [act = extra.act, level] { act(level); }});
    level.session.Object().Add<CheatsPanel>().Init(level, more);
    events.Clear();
    const auto& state = *level.game.Board().GetComponent<IGameStateBoardComponent>();
    events += state.Win.Subscribe([this](auto) { writer->SaveAsLastReplay(); });
    events += state.Lose.Subscribe([this](auto) { writer->SaveAsLastReplay(); });
    Shown.Raise(level);
}

} // namespace Puzzle::Match3
