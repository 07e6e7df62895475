#pragma once

#include "puzzle/data/EntityData.h"
#include "puzzle/features/FeatureId.h"
#include "puzzle/geometry/BorderPosition.h"

#include <memory>
#include <string>
#include <vector>

namespace Puzzle {

namespace AbstractData {
class IValue;
class StructValue;
} // namespace AbstractData

class Border;
class Cell;
class Game;

/// Actions of an editor tool that concern the whole board. SetActive() returns the new state, SetConfiguration()
/// whether it has changed anything.
class IGlobalActions {
public:
    virtual ~IGlobalActions() = default;

    /// True if the button of the tool is a switch, for which SetActive() and IsActive() are called.
    virtual bool IsHighlightable() const { return false; }
    virtual bool IsConfigurable() const { return false; }
    virtual bool SetActive(Game& /*game*/, bool /*isActive*/) { return false; }
    virtual bool IsActive(const Game& /*game*/) const { return false; }
    virtual void OnClick(Game& /*game*/) {}
    virtual std::shared_ptr<AbstractData::StructValue> GetConfiguration(Game& /*game*/) { return nullptr; }
    virtual bool SetConfiguration(Game& /*game*/, const std::shared_ptr<AbstractData::StructValue>& /*value*/) {
        return false;
    }
};

/// Argument of ICellActions::Modify().
class ICellActionArgument : public OrderedSerializer::IVersionedData {};

/// Actions of an editor tool on a cell. One kind of click adds an object or makes it one step stronger, another one
/// makes it weaker or removes it, and a drag connects two cells. All return whether it worked.
class ICellActions {
public:
    virtual ~ICellActions() = default;

    virtual bool Increment(Cell& /*cell*/) { return false; }
    virtual bool Decrement(Cell& /*cell*/) { return false; }
    /// Handles all other clicks. The class of the argument says what to do.
    virtual bool Modify(Cell& /*cell*/, const ICellActionArgument& /*argument*/) { return false; }
    virtual bool Connect(Cell& /*inCell*/, Cell& /*outCell*/) { return false; }
    virtual bool IsAvailableConnect(const Cell& /*inCell*/, const Cell& /*outCell*/) const { return false; }
    virtual std::shared_ptr<AbstractData::IValue> GetConfiguration(CellPosition /*position*/) { return nullptr; }
    virtual bool SetConfiguration(Cell& /*cell*/, const std::shared_ptr<AbstractData::IValue>& /*value*/) {
        return false;
    }
};

/// Actions of an editor tool for one kind of cell object.
class ICellObjectActions : public ICellActions {
public:
    virtual std::string EditorHint() const = 0;

    /// Returns a record whose picture is shown on the button, or null.
    virtual std::shared_ptr<ICellObjectData> GetDefaultCellObjectData() const { return nullptr; }
};

class IBorderActions {
public:
    virtual ~IBorderActions() = default;

    virtual bool Increment(Border& /*border*/) { return false; }
    virtual bool Decrement(Border& /*border*/) { return false; }
    virtual std::shared_ptr<AbstractData::IValue> GetConfiguration(BorderPosition /*position*/) { return nullptr; }
    virtual bool SetConfiguration(Border& /*border*/, const std::shared_ptr<AbstractData::IValue>& /*value*/) {
        return false;
    }
};

class IBorderObjectActions : public IBorderActions {
public:
    virtual std::string EditorHint() const { return {}; }
};

/// Button of the level editor with its actions. Those that it doesn't have are null.
struct FeatureControl {
    FeatureControlId Id;
    std::string UserHint;
    std::shared_ptr<IGlobalActions> GlobalActions;
    std::shared_ptr<ICellActions> CellActions;
    std::shared_ptr<IBorderActions> BorderActions;
    bool RequiresEditorToolButton = true;

    FeatureControl() = default;
    FeatureControl(FeatureControlId id, std::string hint, std::shared_ptr<ICellActions> cellActions,
                   std::shared_ptr<IGlobalActions> globalActions = nullptr)
        : Id(std::move(id)), UserHint(std::move(hint)), GlobalActions(std::move(globalActions)),
          CellActions(std::move(cellActions)) {}
    FeatureControl(FeatureControlId id, const std::shared_ptr<ICellObjectActions>& actions)
        : Id(std::move(id)), UserHint(actions->EditorHint()), CellActions(actions) {}
    FeatureControl(FeatureControlId id, const std::shared_ptr<IBorderObjectActions>& actions)
        : Id(std::move(id)), UserHint(actions->EditorHint()), BorderActions(actions) {}
};

/// Interface of features that have buttons in the level editor.
class IFeatureEditorController {
public:
    virtual std::vector<FeatureControl> GetEditorControls(Game& /*game*/) const { return {}; }

protected:
    ~IFeatureEditorController() = default;
};

} // namespace Puzzle
