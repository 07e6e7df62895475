#pragma once

#include "base/Text.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "merge/rules/Generators.h"
#include "merge/rules/Hints.h"

#include <gtest/gtest.h>

#include <map>

namespace MergeGame {

/// Fake host: a player with many coins, and a clock that only tests move.
struct TestHost : IMergeHost {
    Base::DateTime now{2026, 5, 1, 12};
    std::map<CurrencyType, int> money{
        {CurrencyType::Coins, 1000}, {CurrencyType::Energy, 1000}, {CurrencyType::Cameras, 0}};
    int level = 0;
    bool opensBoxes = false;
    std::optional<PremiumBonus> premium;

    Base::DateTime RealTime() const override { return now; }
    int Amount(CurrencyType currency) const override { return money.at(currency); }
    void Add(CurrencyType currency, int value, const std::string&, bool) override { money[currency] += value; }
    void Spend(CurrencyType currency, int value, const std::string&, bool) override { money[currency] -= value; }
    int CurrentProgressLevel() const override { return level; }
    bool CheckCondition(const std::string& condition) const override { return condition == "yes"; }
    bool AutoUnlockBoxes() const override { return opensBoxes; }
    std::optional<PremiumBonus> PremiumOffer() const override { return premium; }
};

/// Returns a shipped board with which a new player starts.
inline MergeSaveData ReadStartBoard(const std::string& address = "merge/StartBoard") {
    MergeSaveData save{MergeSaveData::CurrentVersion, BoardData()};
    const auto text = Engine::Files::Read("content/configs/" + address + ".json");
    EXPECT_TRUE(text && Engine::FromJsonText(*text, *save.Board));
    return save;
}

/// Fixture for small boards that are written as text. "s0" to "s3" are the stages of a chain of sweets, "g0" is a
/// generator that the test describes, "##" a hole and ".." an empty cell. "b" or "w" behind an item puts it into a box
/// or a web: "s1w". "B" is a box that opens at level 3 of the season pass, and "W" a closed box with a web inside.
struct TestBoard : testing::Test {
    TestHost host;
    MainConfig config;
    std::unique_ptr<BoardLogic> board;
    std::unique_ptr<MergeControlLogic> control;
    std::vector<Refusal> refusals;

    static constexpr ObjectType Sweets = ObjectType::DefaultObject3Sweets, Generator = ObjectType::Generator22;

    TestBoard() {
        const std::string merging = R"("addonConfigs": [{"$type": "DefaultMergeAddonConfig",
            "chanceToSpawnBubbledItem": 0, "webRemovePrice": 40}], "abilitiesConfigs": [{"$type": "DamageApplyConfig", "ApplyMethod": "OnMerge"}])";
        AddChain("{'ObjectType': 'DefaultObject3Sweets', 'Stages': [{" + merging + "}, {" + merging + "}, {" + merging +
                 "}, {" + merging + "}]}");
        AddBlocker("{'BlockerType': 'OnlyBoxes', 'Stages': [{'constrains': ['BlockCellForIn', 'BlockCellForOut', "
                   "'BlockCellForMerge', 'BlockTap', 'ImmortalForSideDamage']}]}");
        AddBlocker("{'BlockerType': 'BoxesWithWeb', 'Stages': [{'constrains': ['BlockCellForOut', 'BlockTap']}, "
                   "{'constrains': ['BlockCellForIn', 'BlockCellForOut', 'BlockCellForMerge', 'BlockTap']}]}");
    }

    template <class T>
    static std::shared_ptr<T> Read(std::string text) {
        std::ranges::replace(text, '\'', '"');
        auto read = std::make_shared<T>();
        const auto result =
            Engine::FromJsonText(text, *read, {.strict = true, .types = &Engine::JsonTypes::OfContent()});
        EXPECT_TRUE(result) << result.GetError().text << " " << result.GetError().place;
        return read;
    }
    void AddChain(const std::string& text) {
        config.ObjectStagesConfigs.push_back(Read<ObjectStagesConfig>(text));
        config.Loaded();
    }
    void AddBlocker(const std::string& text) {
        config.ObjectBlockerStagesConfigs.push_back(Read<ObjectBlockerStagesConfig>(text));
        config.Loaded();
    }
    /// Adds a generator that gives the first sweet for 3 energy. `more` is additional JSON for its addon.
    void AddGenerator(const std::string& type, const std::string& more) {
        AddChain("{'ObjectType': 'Generator22', 'Stages': [{'skinsData': [{'itemNameKey': 'jar'}], 'addonConfigs': "
                 "[{'$type': '" +
                 type + "', 'objectWeightsList': [{'objectType': 'DefaultObject3Sweets'}]" + more + "}]}, {}]}");
    }

    static std::optional<CellData> ReadCell(const std::string& text) {
        if (text == "##") return {};
        CellData cell;
        if (text[0] == 's' || text[0] == 'g') cell.Object = {text[1] - '0', text[0] == 's' ? Sweets : Generator, {}};
        if (text.back() == 'b') cell.Blocker = {0, BlockerType::OnlyBoxes, 0};
        if (text.back() == 'B') cell.Blocker = {0, BlockerType::OnlyBoxes, 3};
        if (text.back() == 'w') cell.Blocker = {0, BlockerType::BoxesWithWeb, 0};
        if (text.back() == 'W') cell.Blocker = {1, BlockerType::BoxesWithWeb, 0};
        return cell;
    }
    /// Creates a board from its rows, the top one first.
    void Open(std::vector<std::string> rows) {
        MergeSaveData save{MergeSaveData::CurrentVersion, BoardData()};
        for (std::size_t y = rows.size(); y-- > 0;) {
            auto& row = save.Board->Cells.Rows.emplace_back().Row;
            for (const std::string& cell : Base::Split(rows[y], " ")) row.push_back(ReadCell(cell));
        }
        Open(save);
    }
    void Open(const MergeSaveData& save) {
        control.reset();
        board = std::make_unique<BoardLogic>(config, host, save);
        control = std::make_unique<MergeControlLogic>(*board);
        board->Refused.Subscribe([this](Refusal refusal, auto*) { refusals.push_back(refusal); }).Release();
        board->Tick(0);
    }
    void Reopen() { Open(board->CollectSaveData()); }

    ObjectLogic& Item(int x, int y) { return *board->GetCell(x, y)->ChildObject; }
    /// Returns a row in the notation of Open(), with "b" for all boxes. Row 0 is the lowest one.
    std::string Row(int y) const {
        std::vector<std::string> parts;
        for (int x = 0; x < board->Width(); ++x) {
            const CellLogic* cell = board->GetCell(x, y);
            std::string& part = parts.emplace_back(cell ? ".." : "##");
            if (!cell) continue;
            if (const ObjectLogic* item = cell->ChildObject)
                part = (item->Type == Sweets ? "s" : "g") + std::to_string(item->Stage());
            if (cell->ChildBlocker) part += cell->ChildBlocker->IsWeb() ? "w" : "b";
        }
        return Base::Join(parts, " ");
    }
    void Drag(Base::Vector2 from, Base::Vector2 to) {
        control->OnPointerDown(from);
        control->OnDrag(to);
        control->Tick(0.02f);
        control->OnPointerUp(to, 0);
    }
    void AdvanceTime(double seconds) {
        host.now += Base::TimeSpan::FromSeconds(seconds);
        board->Tick(static_cast<float>(seconds));
    }
};

} // namespace MergeGame
