/*
 * Lets the level editor read and change a spawn count that a board component keeps.
 * GetConfiguration() wraps the current number in a struct with one field, and SetConfiguration()
 * takes the number out of such a struct and gives the component new data. Both find the field by
 * the same key, and the class holds no count itself.
 */
#pragma once

#include "puzzle/board/Board.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/game/Game.h"
#include "puzzle/tools/FeatureControl.h"

#include <memory>
#include <string>
#include <utility>

namespace Puzzle::Match3 {

/// Setting of the level editor: how many pieces all elements of a kind release at once. `Component` is the board
/// component that stores it.
template <class Component, class Data>
class SpawnCountSetting final : public IGlobalActions {
public:
    SpawnCountSetting(std::string typeName, std::string title, std::string fieldTitle,
                      std::shared_ptr<AbstractData::IntType> range)
        : typeName(std::move(typeName)), title(std::move(title)), fieldTitle(std::move(fieldTitle)),
          range(std::move(range)) {}

    bool IsConfigurable() const override { return true; }

    std::shared_ptr<AbstractData::StructValue> GetConfiguration(Game& game) override {
        const auto* component = game.Board().GetComponent<Component>();
        // Null tells the caller that this board has nothing to configure; SetConfiguration()
        // returns false in the same case.
        if (!component) return nullptr;
        const auto type = std::make_shared<AbstractData::StructType>(typeName, title);
        type->AddField(Count, fieldTitle, range);
        auto value = type->New();
        AbstractData::As<AbstractData::IntValue>(value->GetField(Count))->SetData(component->SpawnCount());
        return value;
    }
    bool SetConfiguration(Game& game, const std::shared_ptr<AbstractData::StructValue>& value) override {
        auto* component = game.Board().GetComponent<Component>();
        if (!component || !value) return false;
        // The whole data object is replaced, so `Data` must be constructible from the count alone,
        // and anything else in it gets the value that this constructor sets.
        component->ChangeData(
            std::make_shared<Data>(AbstractData::As<AbstractData::IntValue>(value->GetField(Count))->Data()));
        return true;
    }

private:
    static constexpr const char* Count = "SpawnCount";
    const std::string typeName, title, fieldTitle;
    const std::shared_ptr<AbstractData::IntType> range;
};

} // namespace Puzzle::Match3
