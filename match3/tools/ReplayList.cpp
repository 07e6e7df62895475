/*
 * Fills a tool window in which a developer picks, loads or deletes a replay. Open() stores the
 * objects it works with and builds the fixed top of the window. Fill() rebuilds everything below
 * that from `chain`, `selectedItem` and `search`, and has Preview() describe the selected replay.
 * Handlers that change one of these fields do so before they call Fill(), as the window shows
 * nothing new until then.
 */
#include "match3/tools/ReplayList.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/tools/ReplaySession.h"

#include <algorithm>

namespace Puzzle::Match3 {

// Counts what Open() adds: the title line, the row with Close, and the search field. It must
// change along with them, or Clear() would keep too much or too little.
static constexpr std::size_t FixedParts = 3; // stay while the rest of the window changes

void ReplayList::Open(Replays::ReplayRepository& replays, Match3Service& newService,
                      IMatch3SessionsController& newController, std::function<void()> goBack) {
    repository = &replays;
    service = &newService;
    controller = &newController;
    // A chain chosen earlier stays selected when the list is opened again. The first time, it is
    // the chain of last replays, which the constructor of ReplayRepository ensures exists; Fill()
    // needs `chain` to be set.
    for (auto& listedChain : repository->AllChains())
        if (!chain && listedChain->Name() == Replays::ReplayRepository::LastReplayChainName) chain = listedChain.get();
    search.clear();
    window.emplace("Replays", Base::Vector2(0, 100), Base::Vector2(1060, 1500));
    window->AddLine("Выбор реплея (" + repository->UiName + ")");
    window->AddRow({{"Close", [this, goBack = std::move(goBack)] {
                         window->Show(false);
                         if (goBack) goBack();
                     }}});
    window->AddSearch("Find", [this](const std::string& text) {
        search = text;
        Fill();
    });
    window->Show(true);
}

void ReplayList::Fill() {
    window->Clear(FixedParts);
    std::vector<ToolWindow::Button> chains;
    for (auto& listedChain : repository->AllChains())
        chains.push_back({.text = listedChain->Name(),
                          .onPressed =
                              [this, newChain = listedChain.get()] {
                                  chain = newChain;
                                  selectedItem.clear();
                                  Fill();
                              },
                          .isMarked = listedChain.get() == chain});
    window->AddRow(chains);
    const auto& items = chain->Items();
    // An empty or deleted `selectedItem` isn't found, and the first replay takes its place. The
    // search has no influence here, so the preview may show a replay that the list below leaves
    // out.
    auto selected = std::ranges::find(items, selectedItem, &Replays::ReplayDataContainer::ItemName);
    if (selected == items.end()) selected = items.begin();
    if (selected == items.end()) return;
    Preview(*selected);
    // An empty search text is found in every name, so the whole chain is listed then.
    for (auto& item : items)
        if (item.ItemName.find(search) != std::string::npos)
            window->AddRow({{.text = item.ItemName,
                             .onPressed =
                                 [this, name = item.ItemName] {
                                     selectedItem = name;
                                     Fill();
                                 },
                             .isMarked = &item == &*selected}},
                           70);
}

void ReplayList::Preview(const Replays::ReplayDataContainer& item) {
    // Null if the file can't be read. Its name and, in the chains that allow it, the Delete button
    // still appear, so such a file can be removed.
    const auto replay = item.Read();
    window->AddLine(item.ItemName);
    if (const auto* meta = replay ? replay->ReplayMeta.get() : nullptr)
        for (const std::string& line : {meta->OriginalLevelId, meta->AppVersion, meta->Platform, meta->SystemLanguage})
            window->AddLine(line);
    std::vector<ToolWindow::Button> buttons;
    if (Replays::ReplayRepository::CanDeleteFrom(chain->Name()))
        buttons.push_back({"Delete", [this, name = item.ItemName] { AskToDelete(name); }});
    // Inserted at the front, so that Load comes before Delete. The handler shares ownership of the
    // replay that was checked here, and needn't read it again.
    if (replay && replay->CanBePlayed())
        buttons.insert(buttons.begin(), {"Load", [this, replay] {
                                             window->Show(false);
                                             controller->LaunchSession<Match3ReplaySession>(
                                                 *service, ConstructReplayData(replay, *repository));
                                         }});
    window->AddRow(buttons);
}

void ReplayList::AskToDelete(const std::string& item) {
    window->Clear(FixedParts);
    window->AddLine("Delete " + item + "?");
    window->AddRow({{"Yes",
                     [this, item] {
                         repository->DeleteReplay(chain->Name(), item);
                         Fill();
                     }},
                    {"No", [this] { Fill(); }}});
}

} // namespace Puzzle::Match3
