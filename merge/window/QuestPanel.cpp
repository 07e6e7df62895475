#include "merge/window/QuestPanel.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"

namespace MergeGame {

using Base::Vector3;

namespace {

void ShowAmount(Engine::Text& text, int amount) {
    text.Object().Parent()->SetActive(amount > 0);
    text.SetText(std::to_string(amount));
}

void PopUp(Engine::SceneObject& object) {
    object.SetLocalScale({0.5f, 0.5f, 1});
    Engine::ScaleTo(object, Vector3::One, 0.35f).SetEase(Engine::Ease::OutBack);
}

} // namespace

// --- a quest

void QuestItem::Describe(Base::Fields& f) {
    f("targetsRoot", targetsRoot)("targetTemplate", targetTemplate)("readyMark", readyMark);
    f("energy", energy)("cameras", cameras)("present", present)("completeButton", completeButton);
}

void QuestItem::Created() {
    connections += completeButton->Clicked.Subscribe([this] { CompleteRequested.Raise(std::string(chainId)); });
}

bool QuestItem::Wants(const ObjectLogic& item) const {
    return isReady && std::ranges::any_of(stage.StageList, [&](const QuestTarget& target) {
               return target.Type == item.Type && target.Stage == item.Stage();
           });
}

void QuestItem::Show(const MergeController& game, const QuestsManager::Quest& quest) {
    const MainConfig& config = game.Board().Config;
    const auto same = [](const QuestTarget& a, const QuestTarget& b) { return a.Type == b.Type && a.Stage == b.Stage; };
    const bool isNew = chainId != quest.ChainID() || !std::ranges::equal(stage.StageList, quest.Stage.StageList, same);
    chainId = quest.ChainID();
    stage = quest.Stage;
    if (isNew) {
        for (auto& child : targetsRoot->Children()) child->Destroy();
        clicks.Clear();
        for (std::size_t i = 0; i < stage.StageList.size(); ++i)
            clicks +=
                Engine::Copy(*targetTemplate, targetsRoot.Get()).Pressed.Subscribe([this](const KnownObjectInfo& info) {
                    TargetPressed.Raise(info);
                });
        ShowAmount(*energy, stage.Rewards.EnergyRewardAmount);
        ShowAmount(*cameras, stage.Rewards.CamerasRewardAmount);
        present->Object().SetActive(!stage.Rewards.StackItemReward.empty());
        if (present->Object().IsActive()) {
            const QuestTarget& item = stage.Rewards.StackItemReward.front();
            present->SetSprite(IconOf(config, item.Type, item.Stage));
        }
        PopUp(Object());
    }
    std::size_t i = 0;
    for (TargetItem* target : targetsRoot->GetAllBelow<TargetItem>()) {
        if (i >= stage.StageList.size()) break;
        const QuestTarget& wanted = stage.StageList[i];
        target->Show(config, wanted, i < quest.FreeCounts.size() ? quest.FreeCounts[i] : 0,
                     game.Tutorials().KnowsShop() && game.Bank().IsExistsInShop(wanted.Type, wanted.Stage));
        ++i;
    }
    const bool becomesReady = quest.IsReady && !std::exchange(isReady, quest.IsReady);
    completeButton->Object().SetActive(isReady);
    readyMark->SetActive(isReady);
    if (becomesReady) PopUp(completeButton->Object());
}

Vector3 QuestItem::ButtonPlace() const { return completeButton->Object().Position(); }

void QuestItem::SetDone() {
    completeButton->Object().SetActive(false);
    isReady = false;
}

// --- all of them

void QuestPanel::Describe(Base::Fields& f) { f("content", content)("questTemplate", questTemplate); }

void QuestPanel::Show(MergeController& newGame) {
    game = &newGame;
    news.Clear();
    news += game->Quests().Changed.Subscribe([this] { Refresh(); });
    news += game->Bank().OnSmallPurchasesRefresh.Subscribe([this] { Refresh(); });
    news += game->Quests().BecameReady.Subscribe([this](auto& quest) { ScrollTo(quest.ChainID()); });
    Refresh();
}

void QuestPanel::Keep(const std::string& chainId, float seconds) {
    for (auto& item : items)
        if (item->ChainID() == chainId) item->SetDone();
    keeping.Kill();
    keeping = Engine::CallAfter(seconds, *this, [this] {
        keeping = {};
        Refresh();
    });
}

void QuestPanel::Refresh() {
    if (keeping || !game || !game->GameStarted()) return;
    const auto& quests = game->Quests().ActiveQuests();
    std::erase_if(items, [&](const Engine::Ref<QuestItem>& item) {
        const bool isThere = std::ranges::find(quests, item->ChainID(), &QuestsManager::Quest::ChainID) != quests.end();
        if (!isThere) item->Object().Destroy();
        return !isThere;
    });
    for (std::size_t place = 0; place < quests.size(); ++place) {
        const QuestsManager::Quest& quest = quests[place];
        auto found = std::ranges::find_if(items, [&](auto& item) { return item->ChainID() == quest.ChainID(); });
        if (found == items.end()) {
            QuestItem& added = Engine::Copy(*questTemplate, content.Get());
            added.CompleteRequested.Subscribe([this](const std::string& chain) { game->Quests().CompleteQuest(chain); })
                .Release();
            added.TargetPressed.Subscribe([this](const KnownObjectInfo& info) { TargetPressed.Raise(info); }).Release();
            found = items.insert(found, &added);
        }
        (*found)->Object().SetSiblingIndex(place);
        (*found)->Show(*game, quest);
    }
}

void QuestPanel::ResetScrollPosition() {
    Engine::ScrollTo(*Object().Get<Engine::ScrollView>(), Engine::Axis::Horizontal, 0, 0.2f);
}

void QuestPanel::ScrollTo(const std::string& chainId) {
    constexpr std::size_t FittingItems = 3;
    const auto found = std::ranges::find_if(items, [&](auto& item) { return item->ChainID() == chainId; });
    if (items.size() <= FittingItems || found == items.end()) return;
    const float share = static_cast<float>(found - items.begin()) / static_cast<float>(items.size() - 1);
    Engine::ScrollTo(*Object().Get<Engine::ScrollView>(), Engine::Axis::Horizontal, share, 0.4f);
}

Vector3 QuestPanel::PlaceOf(const std::string& chainId) const {
    for (auto& item : items)
        if (item && item->ChainID() == chainId) return item->Object().Position();
    return Object().Position();
}

std::optional<Vector3> QuestPanel::PlaceToComplete(const std::string& chainId) const {
    for (auto& item : items)
        if (item && item->ChainID() == chainId) return item->ButtonPlace();
    return {};
}

Vector3 QuestPanel::PlaceFor(const ObjectLogic& wanted) const {
    for (auto& item : items)
        if (item && item->Wants(wanted)) return item->Object().Position();
    return Object().Position();
}

} // namespace MergeGame
