/*
 * Runs the life of an order: an element registers when it is put onto the board, counts the pieces
 * offered to it, calls OnFilled() once, and unregisters on release. In editor mode it skips the
 * registrations. The remaining functions turn an order into an editor form and back.
 */
#include "match3/rules/mechanisms/Orders.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/EntityEnums.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

Order Order::For(std::shared_ptr<ICellObjectData> piece, std::int32_t count) {
    return {.Count = count,
            .Goal =
                std::make_shared<CellObjectGroupData>(std::vector<std::shared_ptr<ICellObjectData>>{std::move(piece)})};
}

void IOrderingElement::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ISpecialPiece::OnChangeOwner(oldOwner, newOwner);
    // Registers only on the first placement; a move from cell to cell has an old owner and would
    // register again.
    if (oldOwner || !newOwner || game.IsEditorMode()) return;
    game.Board().GetComponent<ICollectBoardComponent>()->Register(*this);
    game.Board().GetComponent<ITargetsManagerBoardComponent>()->RegisterOverrider(*this);
}

void IOrderingElement::ReleaseTargets() {
    if (!game.IsEditorMode()) game.Board().GetComponent<ITargetsManagerBoardComponent>()->UnregisterOverrider(*this);
}

void IOrderingElement::OnRelease() {
    ReleaseTargets();
    if (!game.IsEditorMode()) game.Board().GetComponent<ICollectBoardComponent>()->Unregister(*this);
    ISpecialPiece::OnRelease();
}

bool IOrderingElement::IsNeedCollect(const IEntityData& data) const {
    return !isFilled && !IsDead() && Order().Goal && Order().Goal->Contains(data);
}

// The count rises before the signal, so listeners see the new number. OnTaken() runs before
// FinishOrder(), so the last piece is handled before OnFilled(). The test is `<=` because
// SetOrder() can lower the count below what is collected: 3 wanted with 5 collected gives -2.
bool IOrderingElement::TryCollectCellObject(ICellObject& object) {
    if (!IsNeedCollect(object.GetData())) return false;
    ++collected;
    GoalChanged.Raise();
    OnTaken(object);
    if (CurrentCount() <= 0) FinishOrder();
    return true;
}

void IOrderingElement::FinishOrder() {
    // The flag is set before the call, so OnFilled() cannot start itself again.
    if (!std::exchange(isFilled, true)) OnFilled();
}

// Ignores isFilled, so a filled element keeps its targets until ReleaseTargets().
bool IOrderingElement::IsInTargets(const ICellObject& cellObject) const {
    return Order().Goal && Order().Goal->Contains(cellObject.GetData());
}

void IOrderingElement::AddState(StateDigest& digest) const {
    digest.Add(collected);
    digest.Add(isFilled);
}

IOrderingElement* FindOrdering(Cell* cell, const EntityTypeId& kind) {
    return cell ? dynamic_cast<IOrderingElement*>(FindCovering(*cell, kind)) : nullptr;
}

using namespace AbstractData;

std::shared_ptr<IValue> OrderForm(const IOrderingElement& element, bool beginsWithPiece) {
    const Order& order = element.Order();
    std::vector<std::shared_ptr<ICellObjectData>> chips;
    for (const ColorEnum color :
         {ColorEnum::Red, ColorEnum::Yellow, ColorEnum::Green, ColorEnum::Blue, ColorEnum::Violet})
        chips.push_back(std::make_shared<ChipCellObjectData>(color));
    const auto type = std::make_shared<StructType>(element.TypeId().Id, "Настройки поля");
    // Moves `chips` away, so it may run only once; the two opposite conditions below ensure that.
    const auto addPiece = [&] {
        type->AddField("ObjectType", "Объект", std::make_shared<CellObjectEnumValueType>(std::move(chips)));
    };
    if (beginsWithPiece) addPiece();
    type->AddField("Count", "Количество", std::make_shared<IntType>(1, 999, 10));
    type->AddField("UpdatePriority", "Приоритет", std::make_shared<IntType>(0, 10, 10));
    if (!beginsWithPiece) addPiece();
    auto form = type->New();
    As<IntValue>(form->GetField("Count"))->SetData(order.Count);
    As<IntValue>(form->GetField("UpdatePriority"))->SetData(order.UpdatePriority);
    // The form shows only the first piece of a goal, and ReadOrderForm() then stores a goal of
    // just one.
    if (order.Goal && !order.Goal->CellObjectDatas().empty())
        As<CellObjectEnumValue>(form->GetField("ObjectType"))->SetData(*order.Goal->CellObjectDatas().front());
    return form;
}

bool ReadOrderForm(IOrderingElement& element, const std::shared_ptr<IValue>& value) {
    const auto form = As<StructValue>(value);
    if (!form) return false;
    Order order = Order::For(As<CellObjectEnumValue>(form->GetField("ObjectType"))->Data(),
                             As<IntValue>(form->GetField("Count"))->Data());
    // Caps the priority: 12 becomes 10.
    order.UpdatePriority = std::min(As<IntValue>(form->GetField("UpdatePriority"))->Data(), 10);
    element.SetOrder(order);
    return true;
}

} // namespace Puzzle::Match3
