#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "merge/rules/Quests.h"
#include "tests/merge/rules/TestBoard.h"

using namespace MergeGame;

namespace {

/// What designers have made, played by somebody who always takes the first thing that can be done.
struct ShippedBoard : testing::Test {
    Engine::Application app{{.contentFolder = "build/content"}};
    TestHost host;
    std::shared_ptr<MainConfig> config = Load();
    BoardLogic board{*config, host, ReadStartBoard()};
    MergeControlLogic control{board};
    TutorialHighlightLogic hints{board, control};
    StackLogic stack{board, {}};
    QuestsManager quests{board, stack, nullptr};
    std::size_t tapped = 0; // generators take turns

    ShippedBoard() {
        hints.WorthOf = [this](auto& source, auto& target) { return quests.WorthOf(source, target); };
    }
    std::shared_ptr<MainConfig> Load() {
        RegisterRules(app.content);
        return app.content.Load<MainConfig>("merge/MainConfig");
    }

    static bool IsCommon(const QuestsManager::Quest& quest) { return quest.Chain->Kind == QuestItemType::Common; }
    /// Passers-by get nothing of what the others are still waiting for.
    bool CompleteAQuest() {
        const auto isWaitedFor = [this](const QuestTarget& target) {
            return std::ranges::any_of(quests.ActiveQuests(), [&](auto& quest) {
                return IsCommon(quest) && std::ranges::find(quest.Stage.StageList, target.Type, &QuestTarget::Type) !=
                                              quest.Stage.StageList.end();
            });
        };
        for (const auto& quest : quests.ActiveQuests())
            if (quest.IsReady && (IsCommon(quest) || std::ranges::none_of(quest.Stage.StageList, isWaitedFor)))
                return quests.CompleteQuest(std::string(quest.ChainID()));
        return false;
    }
    CellLogic* FindPlaceBesideABox() const {
        for (auto& box : board.Blockers())
            for (CellLogic* cell : board.AllCells())
                if (!box->IsWeb() && cell->IsEmpty() && (cell->Center() - box->Cell.Center()).Length() == 1)
                    return cell;
        return nullptr;
    }
    bool Merge() {
        const auto pair = hints.GetPairs();
        if (!pair) return false;
        if (CellLogic* cell = FindPlaceBesideABox(); cell && pair.second->CanMove())
            board.TryChangeCell(*pair.second, *cell);
        const Base::Vector2 from = pair.first->Cell->Center(), to = pair.second->Cell->Center();
        control.OnPointerDown(from);
        control.OnDrag(to);
        control.OnPointerUp(to, 0);
        return true;
    }
    /// True when somebody has rested, who rests less now.
    bool UseAClock() {
        for (auto& item : board.ObjectsList())
            if (ObjectLogic& clock = *item; clock.Get<RechargeAcceleratorAddon>() && clock.CanMove()) {
                board.Tap(clock);
                return !clock.Cell;
            }
        return false;
    }
    bool GetSomething() {
        if (!std::ranges::any_of(board.AllCells(), &CellLogic::IsEmpty)) return false;
        if (stack.CountInStack()) {
            stack.OnStackClicked();
            return true;
        }
        std::vector<ObjectLogic*> ready;
        for (auto& item : board.ObjectsList()) {
            const auto* generator = item->Get<GeneratorAddon>();
            if (generator && item->CanMove() && generator->GetState() == GeneratorAddon::State::Active &&
                board.Energy.CanSpend(generator->Settings().spawnEnergyCost))
                ready.push_back(item.get());
        }
        if (!ready.empty()) board.Tap(*ready[tapped++ % ready.size()]);
        return !ready.empty();
    }
    void ThrowSomethingAway() {
        for (auto& item : board.ObjectsList())
            if (item->CanBeDeleted() && item->CanMove()) return board.DeleteObject(*item, {Departure::Way::Deleted});
    }
    void Wait() {
        host.now += Base::TimeSpan::FromMinutes(10);
        int& energy = host.money[CurrencyType::Energy];
        energy = std::max(energy, std::min(100, energy + 5));
    }
    void EndFrame() {
        host.level = 1 + host.money[CurrencyType::Cameras] / 10; // of the season pass
        board.UnlockBlockers();
        board.Energy.ReleaseReservedAmount(board.Energy.ReservedAmount());
        stack.ReleaseAll();
        board.Tick(0.1f);
    }
    bool IsDone() const { return board.Blockers().empty() && std::ranges::none_of(quests.ActiveQuests(), IsCommon); }
};

TEST_F(ShippedBoard, CanBePlayedToItsEndWithoutCoins) {
    host.money = {{CurrencyType::Energy, 100}, {CurrencyType::Coins, 0}, {CurrencyType::Cameras, 0}};
    const Base::DateTime start = host.now;
    for (int moves = 0; moves < 10000 && !IsDone(); ++moves) {
        if (!CompleteAQuest() && !Merge() && !UseAClock() && !GetSomething()) {
            if (std::ranges::any_of(board.AllCells(), &CellLogic::IsEmpty))
                Wait();
            else
                ThrowSomethingAway();
        }
        EndFrame();
    }
    EXPECT_TRUE(IsDone());
    EXPECT_GT((host.now - start).TotalHours(), 4) << "there is enough to do, whatever luck he has";
}

TEST_F(ShippedBoard, AnEveningEndsWithTheEnergy) {
    for (int evening = 1; evening <= 5; ++evening) {
        host.money = {{CurrencyType::Energy, 100},
                      {CurrencyType::Coins, 0},
                      {CurrencyType::Cameras, host.money[CurrencyType::Cameras]}};
        double waited = 0, longest = 0, restored = 0; // seconds
        for (bool isOver = false; !isOver;) {
            double seconds = 1;
            if (CompleteAQuest()) {
                seconds = 3;
            } else if (Merge()) {
                seconds = 1.5;
            } else if (UseAClock() || GetSomething()) {
                waited = 0;
            } else if (!std::ranges::any_of(board.AllCells(), &CellLogic::IsEmpty)) {
                ThrowSomethingAway();
            } else {
                isOver = board.Energy.Amount() <= 0;
                longest = std::max(longest, ++waited);
            }
            host.now += Base::TimeSpan::FromSeconds(seconds);
            for (restored += seconds; restored > 120; restored -= 120) ++host.money[CurrencyType::Energy];
            EndFrame();
        }
        EXPECT_LT(longest, 31) << "evening " << evening << ": he has energy, and nothing to spend it on";
        host.now += Base::TimeSpan::FromHours(20);
    }
}

TEST_F(ShippedBoard, GeneratorsGiveAllThatTheyPromise) {
    for (auto& chain : config->ObjectStagesConfigs)
        for (auto& stage : chain->Stages)
            for (auto& addon : stage.addonConfigs)
                if (const auto* generator = dynamic_cast<const GeneratorConfig*>(addon.get())) {
                    std::set<const ObjectWeights*> given;
                    for (int i = 0; i < 100; ++i) given.insert(board.Chance.Pick(generator->objectWeightsList));
                    EXPECT_EQ(given.size(), generator->objectWeightsList.size()) << chain->name;
                }
}

} // namespace
