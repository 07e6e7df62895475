#include "developer/MergeCheats.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "merge/rules/Generators.h"
#include "merge/window/Widgets.h"

using namespace MergeGame;
using Puzzle::Match3::ToolWindow;

void MergeCheats::Show(MergeController* newMerge) {
    merge = newMerge && newMerge->GameStarted() ? newMerge : nullptr;
    if (merge) Fill();
    page.Show(merge != nullptr);
}

ToolWindow::Button MergeCheats::Act(const std::string& name, std::function<void()> act) {
    return {name, [this, act = std::move(act)] {
                page.Show(false);
                if (merge && merge->GameStarted()) act();
            }};
}

void MergeCheats::Fill() {
    page.Clear();
    page.AddRow({{"Put an item…", [this] { FillItems(); }}, {"Hand in a quest…", [this] { FillQuests(); }}});
    page.AddRow({{"Offer two bundles…", [this] { FillBundles(); }},
                 Act("New offers in 6 s", [this] { merge->Bank().Debug_ResetOffersTimers(); })});
    page.AddRow({Act("No energy", [this] { Board().Energy.TrySpend(Board().Energy.Amount(), ""); }),
                 Act("Open all boxes", [this] {
                     while (!Board().Blockers().empty()) {
                         BlockerLogic& blocker = *Board().Blockers().back();
                         Board().RemoveBlockerLayer(blocker, blocker.Stage() + 1, blocker.Cell);
                     }
                 })});
    page.AddRow({Act("End this tutorial", [this] { merge->Tutorials().CompleteCurrentTutorial(); }),
                 Act("End all tutorials", [this] {
                     for (const TutorialFlow& flow : Board().Config.Tutorials->Flows)
                         merge->Tutorials().CompleteCertainTutorial(flow.FlowID);
                 })});
    page.AddRow({Act("Log an order for this generator", [this] {
        const ObjectLogic* const item = merge->Control().SelectedObject();
        const auto* generator = item ? item->Get<GeneratorAddon>() : nullptr;
        if (generator) generator->Settings().GenerateSequence(Engine::App().random);
    })});
    page.AddRow({{"Close", [this] { page.Show(false); }}});
}

/// The next touch on the board puts the chosen one there.
void MergeCheats::FillItems() {
    page.Clear();
    const MainConfig& config = Board().Config;
    for (auto& chain : config.ObjectStagesConfigs) {
        page.AddLine(Engine::Translate(chain->GetChainNameKey(config.SkinType)));
        std::vector<ToolWindow::Button> row;
        for (int stage = 0; stage <= chain->MaxStage(); ++stage) {
            row.push_back(Act("", [this, type = chain->Type, stage] { merge->Control().ReplaceNext({type, stage}); }));
            row.back().icon = IconOf(config, chain->Type, stage);
        }
        page.AddRow(row, 110);
    }
}

void MergeCheats::FillBundles() {
    page.Clear();
    page.AddLine(firstBundle.empty() ? "The first one" : "The second one");
    for (const BigBankBundle& bundle : merge->Bank().BigBundles())
        page.AddRow({{bundle.id, [this, id = bundle.id] {
                          if (firstBundle.empty()) {
                              firstBundle = id;
                              return FillBundles();
                          }
                          merge->Bank().SetBankBundlesByCheat(std::exchange(firstBundle, {}), id);
                          page.Show(false);
                      }}});
}

void MergeCheats::FillQuests() {
    page.Clear();
    for (const auto& quest : merge->Quests().ActiveQuests())
        page.AddRow({Act(quest.ChainID(), [this, id = quest.ChainID()] { merge->Quests().CompleteByCheat(id); })});
}
