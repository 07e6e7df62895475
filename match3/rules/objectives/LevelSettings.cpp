/*
 * Saves the settings of a level, lets the designer edit them in a form and answers questions about
 * them. The form is filled from the board component and, when submitted, replaces all of the
 * component's data in one step. The functions at the end look the component up on a board and fall
 * back to Normal and Common if there is none, so callers need no check of their own.
 */
#include "match3/rules/objectives/LevelSettings.h"

#include "base/Text.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "puzzle/editor/EditorValues.h"

namespace Puzzle::Match3 {

namespace {

using namespace AbstractData;

/// Editor form for all settings of the level.
class LevelSettingsControl final : public IGlobalActions {
public:
    bool IsConfigurable() const override { return true; }

    std::shared_ptr<StructValue> GetConfiguration(Game& game) override {
        const auto* settings = FindLevelSettings(game.Board());
        if (!settings) return nullptr;
        auto form = As<StructValue>(Form()->New());
        // The number of the enum value is used as the position of the case, so Hard (1) selects
        // the second entry. This holds only while Form() lists the cases in the order of the
        // enums.
        As<IEnumValue>(form->GetField("Difficulty"))->SetCurrentCase(static_cast<int>(settings->Difficulty()));
        As<IntValue>(form->GetField("NumberLoseForSimplify"))->SetData(settings->NumberLoseForSimplify());
        As<IntValue>(form->GetField("SimplifyFactor"))->SetData(settings->SimplifyFactor());
        As<IEnumValue>(form->GetField("LevelType"))->SetCurrentCase(static_cast<int>(settings->Type()));
        return form;
    }

    bool SetConfiguration(Game& game, const std::shared_ptr<StructValue>& form) override {
        auto* settings = game.Board().GetComponent<ILevelSettingsBoardComponent>();
        if (!settings || !form) return false;
        // Starts from defaults and replaces the old data as a whole, so each setting has to be
        // copied from the form here; one left out would be reset whenever the form is saved.
        LevelSettingsBoardComponentData data;
        const auto caseOf = [&](const char* field) { return As<IEnumValue>(form->GetField(field))->CurrentCase(); };
        // A negative case, meaning no choice, becomes Normal.
        data.Difficulty = static_cast<DifficultyType>(std::max(caseOf("Difficulty"), 0));
        data.NumberLoseForSimplify = As<IntValue>(form->GetField("NumberLoseForSimplify"))->Data();
        data.SimplifyFactor = As<IntValue>(form->GetField("SimplifyFactor"))->Data();
        const int type = caseOf("LevelType"); // negative: a type that the form doesn't offer
        // Keeping the current type lets the designer save other settings of a WoodTurning level
        // without turning it into a Common one.
        data.Type = type < 0 ? settings->Type() : static_cast<LevelType>(type);
        settings->ChangeSettings(data);
        return true;
    }

private:
    static std::shared_ptr<StructType> Form() {
        const auto choice = [](const char* name, std::vector<std::string> cases) {
            return std::make_shared<StringEnumType>(name, std::move(cases));
        };
        auto form = std::make_shared<StructType>("LevelSettings", "Настройки уровня");
        form->AddField("Difficulty", "Сложность", choice("Difficulty", {"Normal", "Hard", "SuperHard", "EndContent"}));
        form->AddField("NumberLoseForSimplify", "Количество проигрышей", std::make_shared<IntType>(0, 99999, 10));
        form->AddField("SimplifyFactor", "Коэффициент упрощения (%)", std::make_shared<IntType>(1, 99, 50));
        form->AddField("LevelType", "Тип", choice("LevelType", {"Common", "Bonus", "Bank"}));
        return form;
    }
};

} // namespace

void LevelSettingsBoardComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(Difficulty);
    // Version 2 lacks these two fields: it holds the difficulty and the type. Version 0 holds the
    // difficulty alone, version 1 adds the two numbers, and version 3 has all four values. Fields
    // that are not read keep the values they had.
    if (s.Version() == 1 || s.Version() >= 3) s.AddAny(NumberLoseForSimplify, SimplifyFactor);
    if (s.Version() >= 2) s.AddAny(Type);
}

std::shared_ptr<IBoardComponentData> LevelSettingsBoardComponentFeature::DefaultData() const {
    auto data = std::make_shared<LevelSettingsBoardComponentData>();
    // Replaces the 50 that a new record starts with.
    data->SimplifyFactor = 0; // levels without settings never get easier
    return data;
}

std::vector<FeatureControl> LevelSettingsBoardComponentFeature::GetEditorControls(Game&) const {
    return {{FeatureControlId{Id(), 0}, "Настройки уровня", nullptr, std::make_shared<LevelSettingsControl>()}};
}

void LevelSettingsBoardComponentFeature::CheckComponentState(const ILevelSettingsBoardComponent& component,
                                                             ProblemList& reporter) const {
    const Board& board = *component.Owner();
    if (board.Width() > MaxWidth) reporter.Error(Base::Format("Ширина поля должна быть {0} или меньше", MaxWidth));
    // The limits are inclusive: with the defaults, 9 by 11 passes and 10 by 12 gives two errors,
    // or one for a bank, whose height is not limited.
    if (board.Height() > MaxHeight && component.Type() != LevelType::Bank)
        reporter.Error(Base::Format("Высота поля должна быть {0} или меньше", MaxHeight));
}

const ILevelSettingsBoardComponent* FindLevelSettings(const Board& board) {
    return board.GetComponent<ILevelSettingsBoardComponent>();
}

DifficultyType DifficultyOf(const Board& board) {
    const auto* settings = FindLevelSettings(board);
    return settings ? settings->Difficulty() : DifficultyType::Normal;
}

// The bonus goal is found when the objectives are initialised outside the editor; until then, and
// in the editor, the settings alone decide.
LevelType TypeOf(const Board& board) {
    const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (objectives && objectives->BonusLevelObjective()) return LevelType::Bonus;
    const auto* settings = FindLevelSettings(board);
    return settings ? settings->Type() : LevelType::Common;
}

// Looks at the settings alone, so a bank with a bonus goal is still a bank here, while TypeOf()
// returns Bonus.
bool IsBankLevel(const Board& board) {
    const auto* settings = FindLevelSettings(board);
    return settings && settings->Type() == LevelType::Bank;
}

} // namespace Puzzle::Match3
