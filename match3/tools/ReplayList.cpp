#include "match3/tools/ReplayList.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/tools/ReplaySession.h"

#include <algorithm>

namespace Puzzle::Match3 {

static constexpr std::size_t PartsAbove = 3; // stay while the rest of the window changes

void ReplayList::Open(Replays::ReplayRepository& replays, Match3Service& newService,
                      IMatch3SessionsController& newController, std::function<void()> goBack) {
    repository = &replays;
    service = &newService;
    controller = &newController;
    for (auto& one : repository->AllChains())
        if (!chain && one->Name() == Replays::ReplayRepository::LastReplayChainName) chain = one.get();
    typed.clear();
    window.emplace("Replays", Base::Vector2(0, 100), Base::Vector2(1060, 1500));
    window->AddLine("Выбор реплея (" + repository->UiName + ")");
    window->AddRow({{"Close", [this, goBack = std::move(goBack)] {
                         window->Show(false);
                         if (goBack) goBack();
                     }}});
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
    std::vector<ToolWindow::Button> buttons;
    if (Replays::ReplayRepository::CanDeleteFrom(chain->Name()))
        buttons.push_back({"Delete", [this, name = item.ItemName] { AskToDelete(name); }});
    if (replay && replay->CanBePlayed())
        buttons.insert(buttons.begin(), {"Load", [this, replay] {
                                             window->Show(false);
                                             controller->LaunchSession<Match3ReplaySession>(
                                                 *service, ConstructReplayData(replay, *repository));
                                         }});
    window->AddRow(buttons);
}

void ReplayList::AskToDelete(const std::string& item) {
    window->Clear(PartsAbove);
    window->AddLine("Delete " + item + "?");
    window->AddRow({{"Yes",
                     [this, item] {
                         repository->DeleteReplay(chain->Name(), item);
                         Fill();
                     }},
                    {"No", [this] { Fill(); }}});
}

} // namespace Puzzle::Match3
