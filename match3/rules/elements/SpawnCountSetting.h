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
    SpawnCountSetting(std::string form, std::string title, std::string what,
                      std::shared_ptr<AbstractData::IntType> range)
        : form(std::move(form)), title(std::move(title)), what(std::move(what)), range(std::move(range)) {}

    bool IsConfigurable() const override { return true; }

    std::shared_ptr<AbstractData::StructValue> GetConfiguration(Game& game) override {
        const auto* configuration = game.Board().GetComponent<Component>();
        if (!configuration) return nullptr;
        const auto type = std::make_shared<AbstractData::StructType>(form, title);
        type->AddField(Count, what, range);
        auto value = type->New();
        AbstractData::As<AbstractData::IntValue>(value->GetField(Count))->SetData(configuration->SpawnCount());
        return value;
    }
    bool SetConfiguration(Game& game, const std::shared_ptr<AbstractData::StructValue>& value) override {
        auto* configuration = game.Board().GetComponent<Component>();
        if (!configuration || !value) return false;
        configuration->ChangeData(
            std::make_shared<Data>(AbstractData::As<AbstractData::IntValue>(value->GetField(Count))->Data()));
        return true;
    }

private:
    static constexpr const char* Count = "SpawnCount";
    const std::string form, title, what;
    const std::shared_ptr<AbstractData::IntType> range;
};

} // namespace Puzzle::Match3
