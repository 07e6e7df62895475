#include "merge/window/ItemPopups.h"

#include "engine/drawing/Sprite.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "merge/rules/Generators.h"

namespace MergeGame {

namespace {

/// Everything that the generators of a stage can give, in their order.
std::vector<KnownObjectInfo> ObjectsToSpawn(const ObjectStage& stage) {
    std::vector<KnownObjectInfo> all;
    for (auto& addon : stage.addonConfigs)
        if (const auto* generator = dynamic_cast<const GeneratorConfig*>(addon.get()))
            for (const ObjectWeights& one : generator->objectWeightsList)
                all.push_back({one.objectType, one.objectStage});
    return all;
}

} // namespace

// --- an item

void ChainItem::Describe(Base::Fields& f) {
    FIELDS(f, icon, active, activeTail, inactiveTail, unknown, numberText, activeNumberColor, inactiveNumberColor,
           price, buyButton, animatedItem, animatedItemImage, animator);
}

void ChainItem::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
}

void ChainItem::Show(const MainConfig& config, const KnownObjectInfo& item, const Look& look) {
    icon->Show(config, item.type, item.stage);
    icon->Object().SetActive(look.isKnown);
    animatedItem->SetActive(false);
    animatedItemImage->SetSprite(IconOf(config, item.type, item.stage));
    unknown->SetActive(!look.isKnown);
    active->SetActive(look.isCurrent);
    activeTail->SetActive(!look.isLast && look.isCurrent);
    inactiveTail->SetActive(!look.isLast && !look.isCurrent);
    numberText->SetColor(look.isCurrent ? activeNumberColor : inactiveNumberColor);
    numberText->Object().Parent()->SetActive(look.number > 0);
    numberText->SetText(std::to_string(look.number));
    buyButton->Object().SetActive(look.isKnown && look.price >= 0);
    price->SetText(std::to_string(std::max(look.price, 0)));
}

void ChainItem::Activate() {
    animatedItem->SetActive(true);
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

// --- what the windows have in common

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
    clicks.Clear();
    for (const auto& root : {itemsRoot, sourcesRoot})
        while (root->ChildCount() > 0) root->Child(0).DestroyNow();
    Fill();
}

void ItemPopup::AddItem(const Entry& entry) {
    const auto& [type, stage, look] = entry;
    ChainItem& added = Engine::Copy(*chainItem, itemsRoot.Get());
    const auto show = [this, view = &added, entry] {
        const BankController& bank = game->Bank();
        const bool isForSale = game->Tutorials().IsTutorialComplete(TutorialManager::ShopFlow);
        const SmallBankBundle* const bundle = isForSale ? bank.FindOnSale(entry.type, entry.stage) : nullptr;
        ChainItem::Look now = entry.look;
        now.price = bundle ? bank.PriceInHardCurrencyFor(bundle->id) : -1;
        view->Show(Config(), {entry.type, entry.stage}, now);
    };
    show();
    clicks += added.BuyPressed.Subscribe([this, view = &added, show, type, stage] {
        const SmallBankBundle* const bundle = game ? game->Bank().FindOnSale(type, stage) : nullptr;
        if (!bundle) return;
        if (!game->Bank().TryBuyHardCurrency(bundle->id, "merge_set")) {
            Close();
            return BankRequested.Raise();
        }
        show();
        view->Activate();
    });
}

ItemPicture& ItemPopup::AddSource(std::function<void()> pressed) {
    ItemSource& added = Engine::Copy(*itemSource, sourcesRoot.Get());
    added.SetClickable(pressed != nullptr);
    if (pressed) clicks += added.Pressed.Subscribe(std::move(pressed));
    return added.Picture();
}

// --- chains

void ChainsPopup::Describe(Base::Fields& f) {
    ItemPopup::Describe(f);
    FIELDS(f, dropsFrom, shopPicture);
}

/// Whatever gives this stage or a lower one of the chain: what leads there from the beginning comes first.
std::vector<KnownObjectInfo> ChainsPopup::FindGenerators() const {
    std::vector<KnownObjectInfo> found;
    for (int given = 0; given <= item.stage; ++given)
        for (auto& chain : Config().ObjectStagesConfigs)
            for (int stage = 0; stage <= chain->MaxStage(); ++stage) {
                const KnownObjectInfo generator{chain->Type, stage};
                const auto gifts = ObjectsToSpawn(chain->Stages[std::size_t(stage)]);
                if (std::ranges::find(gifts, KnownObjectInfo{item.type, given}) != gifts.end() &&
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
    for (int stage = 0; stage <= chain.MaxStage(); ++stage)
        AddItem({item.type,
                 stage,
                 {.number = stage + 1,
                  .isKnown = stage == item.stage || board.IsDiscovered(item.type, stage),
                  .isCurrent = stage == item.stage,
                  .isLast = stage == chain.MaxStage()}});

    for (const KnownObjectInfo& generator : FindGenerators()) {
        const auto showWhatItGives = [this, generator] {
            Close();
            GeneratorRequested.Raise(generator);
        };
        const ObjectStage& from = Config().Find(generator.type)->Stages[std::size_t(generator.stage)];
        AddSource(from.showInChainsPopup ? showWhatItGives : std::function<void()>())
            .Show(Config(), generator.type, generator.stage);
    }
    if (game->Tutorials().IsTutorialComplete(TutorialManager::ShopFlow) && game->Bank().IsInShop(item.type, false))
        AddSource([this] {
            Close();
            ShopRequested.Raise();
        }).Show(shopPicture);
    dropsFrom->SetActive(sourcesRoot->ChildCount() > 0);
    FitRows();
}

/// The window is as high as the chain is long.
void ChainsPopup::FitRows() const {
    auto& grid = *itemsRoot->Get<Engine::GridLayout>();
    grid.MeasureHeight();
    Engine::RectTransform &items = *itemsRoot->Rectangle(), &panel = *itemsRoot->Parent()->Rectangle();
    const float rows = grid.Wish(Engine::Axis::Vertical).preferred;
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
    AddSource().Show(Config(), item.type, item.stage);
    const auto gifts = ObjectsToSpawn(Stage());
    for (const auto& [type, stage] : gifts) AddItem({type, stage, {}});
    const bool areMany = gifts.size() > itemsInOneRow; // they stand in two rows of the same length
    const std::size_t inARow = areMany ? (gifts.size() + 1) / 2 : itemsInOneRow;
    const float distance = itemsRoot->Get<Engine::GridLayout>()->CellSize().x + 10;
    itemsRoot->Rectangle()->SetWidth(distance * static_cast<float>(inARow));
    const Base::Vector3 scale = areMany ? scaleForMultipleRows : Base::Vector3::One;
    itemsRoot->SetLocalScale(scale);
    constexpr float Margin = 84;
    const float rows = itemsRoot->Get<Engine::GridLayout>()->CellSize().y * scale.y * (areMany ? 2 : 1);
    itemsRoot->Parent()->Rectangle()->SetHeight(rows + Margin - itemsRoot->Rectangle()->AnchoredPosition().y);
}

} // namespace MergeGame
