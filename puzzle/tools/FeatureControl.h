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

/// What a tool of the level editor does to the whole board. Answers say whether it worked.
class IGlobalActions {
public:
    virtual ~IGlobalActions() = default;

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

/// What comes with a modifying click.
class ICellActionArgument : public OrderedSerializer::IVersionedData {};

/// What a tool does to a cell: a click adds or steps up, another one steps down or removes, a drag connects.
class ICellActions {
public:
    virtual ~ICellActions() = default;

    virtual bool Increment(Cell& /*cell*/) { return false; }
    virtual bool Decrement(Cell& /*cell*/) { return false; }
    virtual bool Modify(Cell& /*cell*/, const ICellActionArgument& /*argument*/) { return false; }
    virtual bool Connect(Cell& /*inCell*/, Cell& /*outCell*/) { return false; }
    virtual bool IsAvailableConnect(const Cell& /*inCell*/, const Cell& /*outCell*/) const { return false; }
    virtual std::shared_ptr<AbstractData::IValue> GetConfiguration(CellPosition /*position*/) { return nullptr; }
    virtual bool SetConfiguration(Cell& /*cell*/, const std::shared_ptr<AbstractData::IValue>& /*value*/) {
        return false;
    }
};

/// The tool of one kind of object.
class ICellObjectActions : public ICellActions {
public:
    virtual std::string EditorHint() const = 0;

    /// For the picture on the button; may be null.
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

/// A button of the level editor. What it cannot act on is null.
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

/// A feature that the level editor has buttons for.
class IFeatureEditorController {
public:
    virtual std::vector<FeatureControl> GetEditorControls(Game& /*game*/) const { return {}; }

protected:
    ~IFeatureEditorController() = default;
};

} // namespace Puzzle
