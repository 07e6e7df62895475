/*
 * Runs two boxes that cover two by two cells and hold coloured items, and provides their editor
 * tools. Damage first passes `ColorHandlerDamageApplicator`, which asks the box whether it still
 * holds the colour. Applied damage then reaches `TakeOut`, which removes items and attaches a new
 * object to the box's cell for each. A dying dynamite box launches an explosion and is released
 * when that is done, while the fridge closes its cells for a set time. The tools change the stored
 * colours and the box on the board together.
 */
#include "match3/rules/kinds/ChargedBoxes.h"

#include "base/Find.h"
#include "base/Text.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/EditorColorName.h"
#include "match3/rules/elements/Explosion.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/spawning/Coloring.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/EntityEnums.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

using namespace AbstractData;

/// Editor tool: places a charged box, lets designers choose the colours of its items, and updates the goal of the
/// level.
template <class Box>
class ChargedBoxControl final : public GoalKeepingTool<OnOffMasterCellObjectFeatureControl> {
public:
    using Data = typename Box::DataType;

    ChargedBoxControl(Game& game, int count, std::string hint, std::string caption,
                      std::shared_ptr<CellObjectGroupData> content)
        : GoalKeepingTool({Data::Name, std::move(content)}, Data().EntityTypeId(), SlaveCellObjectData().EntityTypeId(),
                          std::make_shared<Data>(FirstColors(count)), std::move(hint)),
          game(game), count(count), form(std::make_shared<StructType>(std::string(Data::Name), std::move(caption))) {
        std::vector<std::shared_ptr<ICellObjectData>> chips;
        for (const Color color : AllowedColors(game)) chips.push_back(std::make_shared<ChipCellObjectData>(color));
        const auto choice = std::make_shared<CellObjectEnumValueType>(std::move(chips));
        // One field per item, from "Color1" up to the count. `SetConfiguration` and
        // `GetConfiguration` build the names in the same way, so the numbering has to start at 1
        // in all three.
        for (int i = 1; i <= count; ++i) form->AddField(FieldName(i), Base::Format("Цвет #{0}", i), choice);
    }

    // The cell can be one of those that the box covers, not just its own. Without a box, or with a
    // value that isn't a form, nothing changes and the result is false.
    bool SetConfiguration(Cell& cell, const std::shared_ptr<IValue>& value) override {
        Box* box = FindCovering<Box>(cell);
        const auto record = As<StructValue>(value);
        if (!box || !record) return false;
        std::vector<Color> colors;
        for (int i = 1; i <= count; ++i) {
            const auto& chip = As<CellObjectEnumValue>(record->GetField(FieldName(i)))->Data();
            colors.push_back(dynamic_cast<const ChipCellObjectData&>(*chip).ColorComponent->Color);
        }
        // The stored data takes a copy first, since the next line moves the list away. Both need
        // the change, as the box in play keeps its own list.
        box->Data().Colors = colors;
        box->UpdateColors(std::move(colors));
        return true;
    }

    std::shared_ptr<IValue> GetConfiguration(CellPosition position) override {
        Cell* cell = game.Board().GetCell(position);
        const Box* box = cell ? FindCovering<Box>(*cell) : nullptr;
        if (!box) return nullptr;
        auto record = As<StructValue>(form->New());
        // A box can hold fewer colours than the form has fields. With 4 colours and 6 fields, the
        // last two keep what the new form gave them.
        for (int i = 1; i <= std::min(count, static_cast<int>(box->Colors().size())); ++i)
            As<CellObjectEnumValue>(record->GetField(FieldName(i)))
                ->SetData(ChipCellObjectData(box->Colors()[static_cast<std::size_t>(i - 1)]));
        return record;
    }

private:
    static std::string FieldName(int number) { return "Color" + std::to_string(number); }
    static std::vector<Color> FirstColors(int count) {
        constexpr ColorEnum defaultColors[] = {ColorEnum::Red, ColorEnum::Yellow, ColorEnum::Green, ColorEnum::Blue};
        std::vector<Color> colors;
        // The four colours repeat: a count of 6 gives red, yellow, green, blue, red, yellow.
        for (int i = 0; i < count; ++i) colors.emplace_back(defaultColors[i % 4]);
        return colors;
    }
    Game& game;
    const int count;
    const std::shared_ptr<StructType> form;
};

/// Reports items whose colour is missing in the default spawner preset: no match could take them out.
void CheckColors(const IChargedBox& box, const std::string& where, ProblemList& reporter) {
    const auto* emission = box.Owner()->Owner().GetComponent<IGlobalEmitConfigureBoardComponent>();
    // Without this component there are no spawned colours to compare with, so nothing is reported.
    if (!emission) return;
    const std::vector<Color> spawned = emission->GetPresetsColors();
    // Checks item by item, so two items of the same missing colour give two errors.
    for (const Color color : box.Colors())
        if (!Base::Contains(spawned, color))
            reporter.Error("Цвет фишки в " + where + " " + std::string(GetEditorColorName(color)) +
                           " должен содержаться пресете спавнера по умолчанию");
}

/// Editor tool: sets the colour of the drink in one cell of a fridge.
class SodaControl final : public ICellObjectActions {
public:
    explicit SodaControl(Color color) : color(color) {}
    std::string EditorHint() const override { return "Сода " + std::string(GetEditorColorName(color)); }

    bool Increment(Cell& cell) override {
        auto* fridge = FindCovering<IFridgeCellObject>(cell);
        if (!fridge) return false;
        // The place of an offset in this list is the index of the colour in that cell. The
        // fridge's own cell (0,0) has index 3, and the cell at (1,0) has index 2.
        constexpr CellOffset cellOffsets[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
        const auto cellOffset = std::ranges::find(cellOffsets, cell.Position() - fridge->Owner()->Position());
        auto colors = fridge->Colors();
        const auto index = static_cast<std::size_t>(cellOffset - std::begin(cellOffsets));
        // With three colours, for example, a click on the fridge's own cell (index 3) changes none
        // of them.
        if (index < colors.size()) colors[index] = color;
        fridge->Data().Colors = colors;
        fridge->UpdateColors(std::move(colors));
        return false; // no object was added to the board
    }

private:
    const Color color;
};

} // namespace

// --- both boxes

DamageResult ColorHandlerDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    // Explosions hurt the box whatever their colour is. Damage of type `MatchSibling` needs a
    // colour that `canDamage` accepts.
    const bool isHurt = HasAny(damage.Type, DamageType::Explosion) ||
                        (HasAny(damage.Type, DamageType::MatchSibling) && canDamage(damage.Inflictor.Color));
    // The id is added after the damage has qualified, so a hit that can't hurt the box doesn't use
    // up its id. If `taken` refuses the id, the health stays as it is.
    if (!isHurt || !taken.Add(damage.Id)) return DamageResult::DamageNotApplied;
    return Fragility().Take(health, damage);
}

// The applicator holds a callback into its box, which can't be stored. `SetUp` creates a new one
// when the box is built.
void ColorHandlerDamageApplicator::Serialize(OrderedSerializer::IOrderedSerializer&) {
    throw std::logic_error("Damage applicator with handler can't be serialized");
}

void IChargedBox::SetUp(std::int32_t health, std::vector<Color> newColors,
                        std::shared_ptr<ICellObjectData> newContent) {
    colors = std::move(newColors);
    content = std::move(newContent);
    // The callback looks into `colors` at the time of the hit, so a colour stops hurting the box
    // once its last item is out.
    auto* component = Add<IHealthCellObjectComponent>(
        health, ColorHandlerDamageApplicator([this](Color color) { return Base::Contains(colors, color); }));
    // Runs for applied damage, so a refused hit takes no item out.
    connections += component->DamageApplied.Subscribe([this](const auto&, const Damage& damage) { TakeOut(damage); });
    BlockCells(TwoByTwo);
}

void IChargedBox::OnInit() {
    IElement::OnInit();
    auto* coloring = game.Board().GetComponent<IColoringBoardComponent>();
    // In the editor, items without a colour stay that way.
    if (!coloring || game.IsEditorMode()) return;
    // Colourless items get their colour when the colouring has been set up, not before. Views are
    // told once, after the whole list is filled.
    connections += coloring->InitFinished.Subscribe([this, coloring] {
        for (Color& color : colors)
            if (color.IsColorless()) color = coloring->GetNextColor();
        ColorsUpdated.Raise();
    });
}

void IChargedBox::UpdateColors(std::vector<Color> newColors) {
    colors = std::move(newColors);
    ColorsUpdated.Raise();
}

// The digest gets the number of items and not their colours, so boxes that differ just in colours
// add the same value.
void IChargedBox::AddState(StateDigest& digest) const { digest.Add(colors.size()); }

void IChargedBox::TakeOut(const Damage& damage) {
    // Limited at both ends: a value of 0 still takes one item, and a value of 3 with two items
    // left takes two. For an empty box the count is 0, and the loop doesn't run.
    const int count = std::min(std::max(damage.Value, 1), static_cast<int>(colors.size()));
    for (int i = 0; i < count; ++i) {
        auto item = std::ranges::find(colors, damage.Inflictor.Color);
        if (item == colors.end()) {
            // A coloured hit takes items of its own colour: with red, yellow, red inside, a red
            // hit of value 3 takes both reds and stops at the yellow. A hit without a colour takes
            // a random item when none matches.
            if (!damage.Inflictor.Color.IsColorless()) return;
            game.RandomShuffle(colors);
            item = colors.begin();
        }
        // Copied before the erase, which invalidates the iterator. Listeners then get the number
        // of items that are left.
        const Color color = *item;
        colors.erase(item);
        Damaged.Raise(color, static_cast<int>(colors.size()));
        Owner()->Attach(*game.Factory().Build(*content));
    }
}

// --- the dynamite box

IDynamiteBoxCellObject::IDynamiteBoxCellObject(const Origin& origin, const DynamiteBoxCellObjectFeature& feature)
    : EntityOf(origin), feature(feature), explosion(*Add<IExplosionComponent>()) {
    SetUp(feature.MaxHealth, Data().Colors, std::make_shared<DynamiteBarrelCellObjectData>());
}

// Starts the explosion but doesn't release the box; `OnTick` does that later. Gravity and the cell
// are locked for the release time, which also serves as the release delay of the explosion.
void IDynamiteBoxCellObject::OnDie() {
    const DeltaTime duration = feature.ReleaseTime.Value();
    LockGravity(Owner(), duration);
    Owner()->LockByDelay(duration);
    constexpr int Radius = DynamiteBoxCellObjectFeature::ExplosionRadius;
    // `FromRadiusSquare` takes the square of the radius, so a radius of 3 would be passed as 9.
    // The shake covers the same cells as the blast.
    explosion.Launch({.Pattern = Offsets2D::FromRadiusSquare(Radius * Radius),
                      .Delay = feature.ExplodeDelay.Value(),
                      .TimePerCell = feature.ExplodeInterval.Value(),
                      .ReleaseDelay = duration,
                      .CustomData = game.Make<DefaultCustomData>(this),
                      .Shake = {Offsets2D::FromRadiusSquare(Radius * Radius),
                                feature.ShakeDelay.Value(),
                                feature.ShakeInterval.Value(),
                                {DynamiteBoxCellObjectData::Name},
                                2 * Radius}});
    // Before the explosion, `OnTick` has put the box to rest. It has to be woken, or it would not
    // notice the end of the explosion.
    Wake();
    Explode.Raise(feature.ExplodeDelay.Value());
}

void IDynamiteBoxCellObject::OnTick(DeltaTime) {
    // While the explosion runs, neither branch applies, and the box keeps ticking until it can be
    // released.
    if (explosion.IsDone())
        Release();
    else if (!explosion.IsStarted())
        Rest();
}

std::vector<std::shared_ptr<ICellObjectActions>> DynamiteBoxCellObjectFeature::GetEditorActions(Game& game) const {
    // The maximum health is also the number of colours, so the tool places a box with one item per
    // point of full health.
    return {std::make_shared<ChargedBoxControl<IDynamiteBoxCellObject>>(game, MaxHealth, "Коробка с динамитом",
                                                                        "Настройки коробки с динамитом",
                                                                        GoalFor<DynamiteBarrelCellObjectData>())};
}

void DynamiteBoxCellObjectFeature::CheckObjectState(const IDynamiteBoxCellObject& box, ProblemList& reporter) const {
    CheckColors(box, "коробке с динамитом", reporter);
}

// --- the fridge

IFridgeCellObject::IFridgeCellObject(const Origin& origin, const FridgeCellObjectFeature& feature) : EntityOf(origin) {
    SetUp(feature.MaxHealth, Data().Colors, std::make_shared<SodaCellObjectData>());
    CloseCellsAfterDeath(feature.ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> FridgeCellObjectFeature::GetEditorActions(Game& game) const {
    return {std::make_shared<ChargedBoxControl<IFridgeCellObject>>(game, MaxHealth, "Лимонад", "Настройки Холодильника",
                                                                   GoalFor<SodaCellObjectData>())};
}

void FridgeCellObjectFeature::CheckObjectState(const IFridgeCellObject& box, ProblemList& reporter) const {
    CheckColors(box, "холодильнике", reporter);
}

// Gives one tool per allowed colour, as a `SodaControl` has a fixed colour and sets it for a
// single item.
std::vector<std::shared_ptr<ICellObjectActions>> SodaCellObjectFeature::GetEditorActions(Game& game) const {
    std::vector<std::shared_ptr<ICellObjectActions>> tools;
    for (const Color color : AllowedColors(game)) tools.push_back(std::make_shared<SodaControl>(color));
    return tools;
}

} // namespace Puzzle::Match3
