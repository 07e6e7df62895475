/*
 * Fills a tool page with cheats for a merge game that is running, and lets a key empty its energy.
 * Show() remembers the game and builds the main page; the other pages replace its content in the
 * same window. Buttons that act hide the window first and check that the game is still started.
 * The game is held by a plain pointer, so it must stay valid while the page can be used.
 */
#include "developer/MergeCheats.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "merge/rules/Generators.h"
#include "merge/rules/Spreadsheets.h"
#include "merge/window/Widgets.h"

#include <set>

using namespace MergeGame;
using Puzzle::Match3::ToolWindow;

static constexpr const char* GoodsTable = "MergeBank.csv"; // in the folder of the player's data

// Spends all there is before adding, so the result doesn't depend on the old amount: from 30 to 12
// it spends 30 and adds 12. A count of zero or below just empties it.
static void SetEnergy(MergeController& merge, int count) {
    CurrencyStats& energy = merge.Board().Energy;
    energy.TrySpend(energy.Amount(), "");
    if (count > 0) energy.Add(count, "", false);
}

MergeCheats::MergeCheats() {
    // The key works without the page being open: the handler looks for the game at each press and
    // uses nothing of this object.
    keys = Engine::App().input.KeyPressed.Subscribe([](Engine::Key key) {
        const auto& app = Engine::App();
        // While a text is typed, the letter belongs to the text.
        if (key != Engine::Key{'e'} || app.input.IsTyping()) return;
        auto* const played = app.scenes.Find<MergeController>();
        if (played && played->GameStarted()) SetEnergy(*played, 0);
    });
}

void MergeCheats::Show(MergeController* newMerge) {
    // A game that hasn't started is treated like none, so the page closes and the actions do
    // nothing.
    merge = newMerge && newMerge->GameStarted() ? newMerge : nullptr;
    if (merge) Fill();
    page.Show(merge != nullptr);
}

ToolWindow::Button MergeCheats::ActionButton(const std::string& name, std::function<void()> action) {
    return {name, [this, action = std::move(action)] {
                page.Show(false);
                // Checked again at the press, because the game may have ended since the page was
                // filled.
                if (merge && merge->GameStarted()) action();
            }};
}

void MergeCheats::Fill() {
    page.Clear();
    page.AddRow({{"Add an item…", [this] { FillItems(); }}, {"Complete a quest…", [this] { FillQuests(); }}});
    page.AddRow({{"Offer two bundles…", [this] { FillBundles(); }},
                 ActionButton("New offers in 6 s", [this] { merge->Bank().Debug_ResetOffersTimers(); })});
    page.AddRow({ActionButton("Read goods from " + std::string(GoodsTable), [this] { ReadGoods(); })});
    // The typed text is kept as it is and read only at the press. Text that doesn't start with a
    // number counts as 0 and so empties the energy.
    page.AddRow({{.text = energy, .onTyped = [this](const std::string& text) { energy = text; }},
                 ActionButton("Set energy", [this] { SetEnergy(*merge, std::atoi(energy.c_str())); })});
    page.AddRow({ActionButton("No energy", [this] { SetEnergy(*merge, 0); }), ActionButton("Open all boxes", [this] {
                     // Takes the last blocker anew each time, since the removal changes the list
                     // and would upset an iteration. The loop ends only when the list is empty.
                     while (!Board().Blockers().empty()) {
                         BlockerLogic& blocker = *Board().Blockers().back();
                         Board().RemoveBlockerLayer(blocker, blocker.Stage() + 1, blocker.Cell);
                     }
                 })});
    page.AddRow({ActionButton("10000 coins", [this] { Board().Coins.Add(10000, "None", false); })});
    page.AddRow({ActionButton("End this tutorial", [this] { merge->Tutorials().CompleteCurrentTutorial(); }),
                 ActionButton("End all tutorials", [this] { merge->Tutorials().CompleteAllTutorials(); })});
    // Finds the generator in the config that belongs to the stage of the selected item. The chain
    // is recognized by its address, so the item must use the same config object as the board.
    // Returns null if nothing is selected or that stage generates nothing. The buttons hold copies
    // of this function and ask at the press, so they follow a later selection.
    const auto selectedGenerator = [this]() -> GeneratorConfig* {
        const ObjectLogic* const item = merge->Control().SelectedObject();
        for (auto& chain : Board().Config.ObjectStagesConfigs)
            if (item && chain.get() == &item->Chain)
                for (auto& addon : chain->Stages[std::size_t(item->Stage())].addonConfigs)
                    if (auto* generator = dynamic_cast<GeneratorConfig*>(addon.get())) return generator;
        return nullptr;
    };
    page.AddRow({ActionButton("Log this generator's order",
                              [selectedGenerator] {
                                  if (auto* generator = selectedGenerator())
                                      generator->GenerateSequence(Engine::App().random);
                              }),
                 ActionButton("Give each item once", [selectedGenerator] {
                     auto* const generator = selectedGenerator();
                     if (!generator) return;
                     // Replaces the scripted order by one call for each entry of the weights,
                     // however large its weight: entries weighted 70, 20 and 10 are each added
                     // once, then shuffled. This changes the config of the stage, not just the
                     // selected item.
                     generator->scriptedOrder.clear();
                     for (const ObjectWeights& weights : generator->objectWeightsList)
                         generator->AddScriptedObjects(weights.objectType, weights.objectStage);
                     generator->Shuffle(Engine::App().random);
                 })});
    page.AddRow({{"Animate this item…", [this] { FillMoments(); }}});
    page.AddRow({{"Close", [this] { page.Show(false); }}});
}

/// The goods appear with the next offers. They are also written as a config beside the table, to be copied into the
/// content.
void MergeCheats::ReadGoods() {
    constexpr int UnitsInAPeriod = 3;
    const std::string folder = Engine::App().settings.dataFolder;
    // Read into a separate config, so that only the small bundles of the running game are
    // replaced.
    BankConfig bank;
    bank.ParseQuestsFromFile(folder + "/" + GoodsTable, UnitsInAPeriod);
    const auto goods = Engine::Json::Object({{"SmallBundles", Engine::ToJson(bank.SmallBundles)}});
    Engine::Files::Write(folder + "/BankConfig.json", goods.ToText(Engine::Json::Layout::Indented));
    // Must come after the JSON is made, because the move leaves the parsed list without its
    // content.
    Board().Config.Bank->SmallBundles = std::move(bank.SmallBundles);
    merge->Bank().Debug_ResetOffersTimers();
}

// A name for energy adds 20 units at once. Other names must give a type and stage that the board's
// config has; else nothing happens.
void MergeCheats::AddByName(const std::string& name) {
    constexpr int Energy = 20;
    if (Utils::BankConfigParser::IsEnergy(name)) return Board().Energy.Add(Energy, "", false);
    KnownObjectInfo item;
    if (Utils::BankConfigParser::GetObjectInfo(name, item.type, item.stage) &&
        Board().Config.Has(item.type, item.stage))
        merge->Control().ReplaceNext(item);
}

/// The chosen item is put where the player touches the board next.
void MergeCheats::FillItems() {
    page.Clear();
    const MainConfig& config = Board().Config;
    // Set anew whenever this page is filled, so a name typed earlier is dropped.
    itemName = "растение Т1";
    page.AddRow({{.text = itemName, .onTyped = [this](const std::string& text) { itemName = text; }},
                 ActionButton("Add it", [this] { AddByName(itemName); })});
    for (auto& chain : config.ObjectStagesConfigs) {
        page.AddLine(Engine::Translate(chain->GetChainNameKey(config.SkinType)));
        std::vector<ToolWindow::Button> row;
        // The highest stage is included: a chain with MaxStage() of 3 gets four buttons.
        for (int stage = 0; stage <= chain->MaxStage(); ++stage) {
            row.push_back(ActionButton("", [this, type = chain->Type, stage] {
                merge->Control().ReplaceNext({type, stage});
            }));
            // ActionButton() sets only name and action, so the icon is added to the button just
            // stored.
            row.back().icon = IconOf(config, chain->Type, stage);
        }
        page.AddRow(row, 110);
    }
}

// Serves both steps of the choice. While `firstBundle` is unset, a press stores the id and fills
// the page again for the second; the next press hands both to the bank.
void MergeCheats::FillBundles() {
    page.Clear();
    page.AddLine(firstBundle ? "Second bundle" : "First bundle");
    const auto add = [this](const std::string& name, const std::string& id) {
        page.AddRow({{name, [this, id] {
                          if (!firstBundle) {
                              firstBundle = id;
                              // Returns here so that the same press isn't taken as the second
                              // choice too.
                              return FillBundles();
                          }
                          // The exchange also clears the first choice, so the next use begins with
                          // the first step again.
                          merge->Bank().SetBankBundlesByCheat(*std::exchange(firstBundle, {}), id);
                          page.Show(false);
                      }}});
    };
    add("Chosen by the shop", "");
    std::set<std::string> listed;
    // Bundles may share an id; only the first of them gets a row.
    for (const BigBankBundle& bundle : merge->Bank().BigBundles())
        if (listed.insert(bundle.id).second) add(bundle.id, bundle.id);
}

/// Returns the name of an animation for the log; empty for those that aren't logged.
static std::string NameInLog(Moment moment) {
    switch (moment) {
    case Moment::Vanish: return "PlayDestroy";
    case Moment::Click: return "Click";
    case Moment::Give: return "TestPlaySpawn";
    // Both moments have the same name, so the log doesn't tell them apart.
    case Moment::Fly:
    case Moment::Merge: return "PlaySpawned";
    case Moment::Emerge: return "PlayFromBox";
    default: return "";
    }
}

static void PlayAndLog(ObjectView& view, Moment moment) {
    const std::string name = NameInLog(moment);
    if (!name.empty()) {
        Engine::Log::Message(name + " Start");
        // The end is logged by time, after the length the view gives for this moment, not by a
        // signal from the animation.
        Engine::CallAfter(view.Seconds(moment), view, [] { Engine::Log::Message("End"); });
    }
    view.Play(moment);
}

/// Lists the animations of the selected item, to play them one at a time.
void MergeCheats::FillMoments() {
    page.Clear();
    std::vector<ToolWindow::Button> row;
    // The buttons come from the enum's table of names, so an entry added there appears here too.
    for (const auto& [name, value] : EnumNamesOf(Moment()).Entries()) {
        row.push_back(ActionButton(std::string(name), [this, moment = static_cast<Moment>(value)] {
            // Looked up at the press, so the item selected then is animated. Without an item or a
            // view of it, nothing plays.
            const ObjectLogic* const item = merge->Control().SelectedObject();
            if (ObjectView* view = item ? merge->View().ViewOf(*item) : nullptr) PlayAndLog(*view, moment);
        }));
        // The exchange leaves an empty row for the next four; ten animations give rows of 4, 4 and
        // 2.
        if (row.size() == 4) page.AddRow(std::exchange(row, {}));
    }
    if (!row.empty()) page.AddRow(row);
}

void MergeCheats::FillQuests() {
    page.Clear();
    // Each button keeps a copy of the id, not the quest, as the list of active quests may change
    // before the press.
    for (const auto& quest : merge->Quests().ActiveQuests())
        page.AddRow(
            {ActionButton(quest.ChainID(), [this, id = quest.ChainID()] { merge->Quests().CompleteByCheat(id); })});
}
