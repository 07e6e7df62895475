/*
 * Fills the windows that explain an item. ItemPopup::Show() stores the game and the item, then
 * Refill() empties both lists and calls Fill() of the subclass. ChainsPopup lists the stages of
 * the item's chain and where they come from; GeneratorsPopup lists what the item creates. Both use
 * AddItem() and AddSource(), whose connections stay in `clicks` until the next refill. After a
 * purchase, the signal `bought` makes the entries of that item look up their price again.
 */
#include "merge/window/ItemPopups.h"

#include "engine/drawing/Sprite.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "merge/rules/Generators.h"

namespace MergeGame {

namespace {

/// Returns everything that the generators of a stage can create, in the order of the config.
std::vector<KnownObjectInfo> ObjectsToSpawn(const ObjectStage& stage) {
    // Addons that are not generators fail the cast and are skipped. Duplicates are kept, so an
    // object that two generators list appears twice.
    std::vector<KnownObjectInfo> objects;
    for (auto& addon : stage.addonConfigs)
        if (const auto* generator = dynamic_cast<const GeneratorConfig*>(addon.get()))
            for (const ObjectWeights& weights : generator->objectWeightsList)
                objects.push_back({weights.objectType, weights.objectStage});
    return objects;
}

} // namespace

// --- an item

void ChainItem::Describe(Base::Fields& f) {
    FIELDS(f, icon, active, inactive, activeTail, inactiveTail, unknown, numberText, activeNumberColor,
           inactiveNumberColor, price, buyButton, animatedItem, animatedItemImage, animator);
}

void ChainItem::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
}

void ChainItem::Show(const MainConfig& config, const KnownObjectInfo& item, const State& state) {
    icon->Show(config, item.type, item.stage);
    icon->Object().SetActive(state.isKnown);
    animatedItem->SetActive(false);
    animatedItemImage->SetSprite(IconOf(config, item.type, item.stage));
    unknown->SetActive(!state.isKnown);
    active->SetActive(state.isCurrent);
    // This part is optional, so a template may come without it.
    if (inactive) inactive->SetActive(!state.isCurrent);
    activeTail->SetActive(!state.isLast && state.isCurrent);
    inactiveTail->SetActive(!state.isLast && !state.isCurrent);
    numberText->SetColor(state.isCurrent ? activeNumberColor : inactiveNumberColor);
    numberText->Object().Parent()->SetActive(state.number > 0);
    numberText->SetText(std::to_string(state.number));
    // A negative price means that the item is not for sale; AddItem() passes -1 for that. An
    // unknown item has no button, whatever its price.
    buyButton->Object().SetActive(state.isKnown && state.price >= 0);
    price->SetText(std::to_string(std::max(state.price, 0)));
}

void ChainItem::Activate() {
    animatedItem->SetActive(true);
    // Resets the animator, so that another purchase plays the animation from its start.
    animator->Rebind();
    animator->Play("Base Layer.Activate");
}

// --- a source

void ItemSource::Describe(Base::Fields& f) { FIELDS(f, icon, info, button); }

void ItemSource::Created() {
    connections += button->Clicked.Subscribe([this] { Pressed.Raise(); });
}

void ItemSource::SetClickable(bool canBeClicked) {
    info->SetActive(canBeClicked);
    button->SetEnabled(canBeClicked);
}

// --- ItemPopup

void ItemPopup::Describe(Base::Fields& f) {
    MergePopup::Describe(f);
    FIELDS(f, headerText, itemsRoot, sourcesRoot, chainItem, itemSource);
}

void ItemPopup::Show(MergeController& newGame, const KnownObjectInfo& newItem) {
    game = &newGame;
    item = newItem;
    game->PlaySound("popup_appear");
    Refill();
}

void ItemPopup::Refill() {
    // The handlers hold plain pointers to the entries that are destroyed below, so they go first.
    clicks.Clear();
    for (const auto& root : {itemsRoot, sourcesRoot})
        while (root->ChildCount() > 0) root->Child(0).DestroyNow();
    Fill();
}

void ItemPopup::AddItem(const Entry& entry) {
    const KnownObjectInfo info{entry.type, entry.stage};
    ChainItem& added = Engine::Copy(*chainItem, itemsRoot.Get());
    // Keeps copies of info and state, as it runs again after this call has ended. The price is
    // looked up anew each time.
    const auto refresh = [this, view = &added, info, state = entry.state] {
        const SmallBankBundle* const bundle = FindOnSale(info);
        ChainItem::State priced = state;
        priced.price = bundle ? game->Bank().PriceInHardCurrencyFor(bundle->id) : -1;
        view->Show(Config(), info, priced);
    };
    refresh();
    // Entries for the same item all update after one purchase, not just the one that was pressed.
    clicks += bought.Subscribe([refresh, info](const KnownObjectInfo& boughtItem) {
        if (boughtItem == info) refresh();
    });
    clicks += added.BuyPressed.Subscribe([this, view = &added, info] {
        // Looked up again at the press, because the bundle may no longer be on sale.
        const SmallBankBundle* const bundle = game ? FindOnSale(info) : nullptr;
        if (!bundle) return;
        if (!game->Bank().TryBuyHardCurrency(bundle->id, "merge_set")) {
            Close();
            return BankRequested.Raise();
        }
        // The order matters: this signal runs refresh(), whose Show() hides animatedItem, and
        // Activate() then turns it on.
        bought.Raise(info);
        view->Activate();
    });
}

const SmallBankBundle* ItemPopup::FindOnSale(const KnownObjectInfo& info) const {
    // Until the tutorial of the shop is complete, nothing counts as on sale, so no prices appear
    // in these windows.
    const bool isOpen = game->Tutorials().IsTutorialComplete(TutorialManager::ShopFlow);
    return isOpen ? game->Bank().FindOnSale(info.type, info.stage) : nullptr;
}

// An empty onPressed gives a source that can't be clicked. The caller has to fill the returned
// picture.
ItemPicture& ItemPopup::AddSource(const ItemSource& sourceTemplate, std::function<void()> onPressed) {
    ItemSource& added = Engine::Copy(sourceTemplate, sourcesRoot.Get());
    added.SetClickable(onPressed != nullptr);
    if (onPressed) clicks += added.Pressed.Subscribe(std::move(onPressed));
    return added.Picture();
}

// --- chains

void ChainsPopup::Describe(Base::Fields& f) {
    ItemPopup::Describe(f);
    FIELDS(f, dropsFrom, shopPicture, shopSource);
}

/// Returns everything that creates this stage or a lower one of the chain. Sources of the lowest stages come first.
std::vector<KnownObjectInfo> ChainsPopup::FindGenerators() const {
    std::vector<KnownObjectInfo> found;
    // For an item of stage 2, this searches for creators of stage 0, then 1, then 2, which gives
    // the order of the result.
    for (int createdStage = 0; createdStage <= item.stage; ++createdStage)
        for (auto& chain : Config().ObjectStagesConfigs)
            for (int stage = 0; stage <= chain->MaxStage(); ++stage) {
                const KnownObjectInfo generator{chain->Type, stage};
                const auto created = ObjectsToSpawn(chain->Stages[std::size_t(stage)]);
                // A generator that creates several of these stages is added once, at the lowest of
                // them.
                if (std::ranges::find(created, KnownObjectInfo{item.type, createdStage}) != created.end() &&
                    std::ranges::find(found, generator) == found.end())
                    found.push_back(generator);
            }
    return found;
}

void ChainsPopup::Fill() {
    game->Board().CheckBoard();
    const ObjectStagesConfig& chain = *Config().Find(item.type);
    headerText->SetText(Engine::Translate(chain.GetChainNameKey(Config().SkinType)));
    const BoardLogic& board = game->Board();
    // Numbers shown to the player start at 1. The stage of the item itself counts as known even if
    // it hasn't been discovered.
    for (int stage = 0; stage <= chain.MaxStage(); ++stage)
        AddItem({item.type,
                 stage,
                 {.number = stage + 1,
                  .isKnown = stage == item.stage || board.IsDiscovered(item.type, stage),
                  .isCurrent = stage == item.stage,
                  .isLast = stage == chain.MaxStage()}});

    for (const KnownObjectInfo& generator : FindGenerators()) {
        const auto showGenerator = [this, generator] {
            Close();
            GeneratorRequested.Raise(generator);
        };
        const ObjectStage& generatorStage = Config().Find(generator.type)->Stages[std::size_t(generator.stage)];
        // A generator that has no place in the chains window is still shown as a source, but can't
        // be clicked.
        AddSource(*itemSource, generatorStage.showInChainsPopup ? showGenerator : std::function<void()>())
            .Show(Config(), generator.type, generator.stage);
    }
    if (game->Tutorials().IsTutorialComplete(TutorialManager::ShopFlow) && game->Bank().IsInShop(item.type, false))
        AddSource(shopSource ? *shopSource : *itemSource, [this] {
            Close();
            ShopRequested.Raise();
        }).Show(shopPicture);
    // Checked after generators and shop have been added, so the caption is hidden only if there is
    // no source at all.
    dropsFrom->SetActive(sourcesRoot->ChildCount() > 0);
    FitRows();
}

/// Fits the height of the window to the length of the chain.
void ChainsPopup::FitRows() const {
    auto& grid = Engine::PartOf<Engine::GridLayout>(*itemsRoot);
    grid.MeasureHeight();
    Engine::RectTransform &items = *itemsRoot->Rectangle(), &panel = *itemsRoot->Parent()->Rectangle();
    const float rows = grid.Wish(Engine::Axis::Vertical).preferred;
    // The panel changes by as much as the list: with a panel of 900 and a list that grows from 300
    // to 500, it becomes 1100. This needs the old height of the list, so it must come before the
    // next line.
    panel.SetHeight(panel.Height() + rows - items.Height());
    items.SetHeight(rows);
}

// --- generators

void GeneratorsPopup::Describe(Base::Fields& f) {
    ItemPopup::Describe(f);
    FIELDS(f, scaleForMultipleRows, itemsInOneRow);
}

void GeneratorsPopup::Fill() {
    headerText->SetText(
        Engine::Translate(Config().Find(item.type)->GetSkinsData(item.stage, Config().SkinType).itemNameKey));
    // The item itself stands as the only source, without a click.
    AddSource(*itemSource).Show(Config(), item.type, item.stage);
    const auto created = ObjectsToSpawn(Stage());
    for (const auto& [type, stage] : created) AddItem({type, stage, {}});
    constexpr float Width = 212, Height = 220, HeightWithPrices = 290, Gap = 10;
    // One item with a price is enough to make all cells higher, since the grid has a single cell
    // size.
    const bool hasPrices = std::ranges::any_of(created, [this](auto& info) { return FindOnSale(info); });
    const Base::Vector2 cell(Width, hasPrices ? HeightWithPrices : Height);
    Engine::PartOf<Engine::GridLayout>(*itemsRoot).SetCells(cell, {Gap, Gap});
    const bool areMany = created.size() > itemsInOneRow; // they stand in two rows
    // Rounded up, so that two rows are enough: 7 items need (7 + 1) / 2 = 4 per row, which gives a
    // width of (212 + 10) * 4 = 888.
    const std::size_t itemsPerRow = areMany ? (created.size() + 1) / 2 : itemsInOneRow;
    itemsRoot->Rectangle()->SetWidth((cell.x + Gap) * static_cast<float>(itemsPerRow));
    const Base::Vector3 scale = areMany ? scaleForMultipleRows : Base::Vector3::One;
    itemsRoot->SetLocalScale(scale);
    // The height of the panel has to include the scale of the list: two rows with prices at a
    // scale of 0.8 need (290 + 10) * 0.8 * 2 = 480.
    const float rows = (cell.y + Gap) * scale.y * (areMany ? 2 : 1);
    const float margin = hasPrices ? 84 : 40;
    // A list that is placed lower has a smaller y, and subtracting it makes the panel higher by
    // the same amount.
    itemsRoot->Parent()->Rectangle()->SetHeight(rows + margin - itemsRoot->Rectangle()->AnchoredPosition().y);
}

} // namespace MergeGame
