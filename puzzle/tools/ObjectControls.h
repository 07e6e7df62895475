#pragma once

#include "base/Function.h"
#include "puzzle/board/Board.h"
#include "puzzle/game/Game.h"
#include "puzzle/tools/FeatureControl.h"

#include <memory>
#include <string>
#include <utility>

// Ready-made editor tools for objects. A feature returns those that it needs from GetEditorActions():
//
//     std::make_shared<GeneralCellObjectFeatureControl<GrassData>>(
//         EntityType(), std::make_shared<GrassData>(1), "Grass",
//         [](const GrassData& grass) { return std::make_shared<GrassData>(std::min(grass.health + 1, 2)); },
//         [](const GrassData& grass) { return grass.health < 2 ? nullptr : std::make_shared<GrassData>(1); })
namespace Puzzle {

inline ICellObject* FindObjectOf(Cell& cell, const EntityTypeId& kind) { return cell.FindCellObject(kind); }
inline IBorderObject* FindObjectOf(Border& border, const EntityTypeId& kind) { return border.FindBorderObject(kind); }

/// Creates an object and places it, if it may be placed there. Returns whether it was.
template <class Place, class Data>
bool PutNewObject(Place& place, const std::shared_ptr<Data>& data) {
    auto* object = data ? place.Game().Factory().Build(*data) : nullptr;
    if (!object) return false;
    if (place.CanAttach(*object))
        place.Attach(*object);
    else
        object->Release();
    return !object->IsReleased();
}

/// Tool that places or removes an object.
template <class Actions, class Place, class Data>
class OnOffControl : public Actions {
public:
    OnOffControl(EntityTypeId kind, std::shared_ptr<Data> defaultData, std::string hint)
        : kind(std::move(kind)), defaultData(std::move(defaultData)), hint(std::move(hint)) {}

    std::string EditorHint() const override { return hint; }
    bool Increment(Place& place) override { return !FindObjectOf(place, kind) && PutNewObject(place, defaultData); }
    bool Decrement(Place& place) override {
        auto* object = FindObjectOf(place, kind);
        if (object) object->Release();
        return object != nullptr;
    }

protected:
    const EntityTypeId kind;
    const std::shared_ptr<Data> defaultData;
    const std::string hint;
};

class OnOffCellObjectFeatureControl : public OnOffControl<ICellObjectActions, Cell, ICellObjectData> {
public:
    using OnOffControl::OnOffControl;
    std::shared_ptr<ICellObjectData> GetDefaultCellObjectData() const override { return defaultData; }
};

using OnOffBorderObjectFeatureControl = OnOffControl<IBorderObjectActions, Border, IBorderObjectData>;

/// OnOffCellObjectFeatureControl for objects that cover several cells: they can be removed at any of these.
class OnOffMasterCellObjectFeatureControl : public OnOffCellObjectFeatureControl {
public:
    OnOffMasterCellObjectFeatureControl(EntityTypeId kind, EntityTypeId slaveKind,
                                        std::shared_ptr<ICellObjectData> defaultData, std::string hint)
        : OnOffCellObjectFeatureControl(std::move(kind), std::move(defaultData), std::move(hint)),
          slaveKind(std::move(slaveKind)) {}

    bool Decrement(Cell& cell) override;

private:
    const EntityTypeId slaveKind;
};

/// Returns the object of that kind or class that covers the cell, itself or with a part, or null.
ICellObject* FindCovering(Cell& cell, const EntityTypeId& kind);
template <class T>
T* FindCovering(Cell& cell) {
    for (ICellObject* object : cell.Objects())
        if (auto* covering = dynamic_cast<T*>(&object->Whole())) return covering;
    return nullptr;
}

/// Returns the master of a part in the cell, or null. The part must be of `slaveKind`, and the master of `kind`.
ICellObject* FindMaster(Cell& cell, const EntityTypeId& kind, const EntityTypeId& slaveKind);

/// Tool that replaces an object by one with the next record, up or down. `T` is the class of the records. If a step
/// returns no record, the object is only removed.
template <class Actions, class Place, class T>
class SteppingControl : public Actions {
public:
    using Create = std::function<std::shared_ptr<T>(const Place*)>;
    using Step = std::function<std::shared_ptr<T>(const Place&, const T&)>;

    SteppingControl(EntityTypeId kind, std::string hint, Create create, Step increment, Step decrement)
        : kind(std::move(kind)), hint(std::move(hint)), create(std::move(create)), increment(std::move(increment)),
          decrement(std::move(decrement)) {}

    std::string EditorHint() const override { return hint; }

    bool Increment(Place& place) override {
        auto* object = FindObjectOf(place, kind);
        return PutNewObject(place, object ? ReleaseAndStep(place, *object, increment) : create(&place));
    }

    bool Decrement(Place& place) override {
        auto* object = FindObjectOf(place, kind);
        if (!object) return true;
        const auto next = ReleaseAndStep(place, *object, decrement);
        return !next || PutNewObject(place, next);
    }

protected:
    const EntityTypeId kind;
    const std::string hint;
    const Create create;

private:
    static std::shared_ptr<T> ReleaseAndStep(Place& place, auto& object, const Step& step) {
        const T& data = dynamic_cast<const T&>(object.GetData());
        object.Release();
        return step(place, data);
    }

    const Step increment, decrement;
};

/// SteppingControl whose records may depend on the cell. `create` is also called with null, for the picture on the
/// button.
template <class T>
class CellModifyingCellObjectFeatureControl : public SteppingControl<ICellObjectActions, Cell, T> {
public:
    using SteppingControl<ICellObjectActions, Cell, T>::SteppingControl;
    std::shared_ptr<ICellObjectData> GetDefaultCellObjectData() const override { return this->create(nullptr); }
};

/// SteppingControl whose steps depend only on the record.
template <class T>
class GeneralCellObjectFeatureControl : public CellModifyingCellObjectFeatureControl<T> {
public:
    using Step = std::function<std::shared_ptr<T>(const T&)>;

    GeneralCellObjectFeatureControl(EntityTypeId kind, std::shared_ptr<T> defaultData, std::string hint, Step increment,
                                    Step decrement)
        : CellModifyingCellObjectFeatureControl<T>(
              std::move(kind), std::move(hint), [defaultData](const Cell*) { return defaultData; },
              [increment](const Cell&, const T& data) { return increment(data); },
              [decrement](const Cell&, const T& data) { return decrement(data); }) {}
};

template <class T>
class GeneralBorderObjectFeatureControl : public SteppingControl<IBorderObjectActions, Border, T> {
public:
    using Step = std::function<std::shared_ptr<T>(const T&)>;

    GeneralBorderObjectFeatureControl(EntityTypeId kind, std::shared_ptr<T> defaultData, Step increment, Step decrement)
        : SteppingControl<IBorderObjectActions, Border, T>(
              std::move(kind), {}, [defaultData](const Border*) { return defaultData; },
              [increment](const Border&, const T& data) { return increment(data); },
              [decrement](const Border&, const T& data) { return decrement(data); }) {}
};

/// GeneralCellObjectFeatureControl for objects that cover several cells: any of these can be clicked.
template <class T>
class GeneralMasterCellObjectFeatureControl : public GeneralCellObjectFeatureControl<T> {
public:
    using typename GeneralCellObjectFeatureControl<T>::Step;

    GeneralMasterCellObjectFeatureControl(EntityTypeId kind, EntityTypeId slaveKind, std::shared_ptr<T> defaultData,
                                          std::string hint, Step increment, Step decrement)
        : GeneralCellObjectFeatureControl<T>(std::move(kind), std::move(defaultData), std::move(hint),
                                             std::move(increment), std::move(decrement)),
          slaveKind(std::move(slaveKind)) {}

    bool Increment(Cell& cell) override { return GeneralCellObjectFeatureControl<T>::Increment(MasterCell(cell)); }
    bool Decrement(Cell& cell) override { return GeneralCellObjectFeatureControl<T>::Decrement(MasterCell(cell)); }

private:
    Cell& MasterCell(Cell& cell) const {
        ICellObject* master = FindMaster(cell, this->kind, slaveKind);
        return master ? *master->Owner() : cell;
    }

    const EntityTypeId slaveKind;
};

} // namespace Puzzle
