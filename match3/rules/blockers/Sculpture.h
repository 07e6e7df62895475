#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

namespace Puzzle::Match3 {

class SculptureCellObjectData : public CountedByPiece<RenewedHealthData<SculptureCellObjectData, 0>> {
public:
    static constexpr std::string_view Name = "Sculpture", Guid = "AFC8FFCA-22E8-4178-9FD6-2CB2A2890366";

    using CountedByPiece::CountedByPiece;
};

class SculptureCellObjectFeature;

/// Sculpture: fills its cell and never moves. Only explosions damage it.
class ISculptureCellObject : public Element<SculptureCellObjectData> {
public:
    ISculptureCellObject(const Origin& origin, const SculptureCellObjectFeature& feature);
};

class SculptureCellObjectFeature : public CellObjectFeature<SculptureCellObjectFeature, ISculptureCellObject> {
public:
    static constexpr std::string_view Guid = "BD9B040D-DBBC-454D-9EAC-3F80914FB4A9";
    static constexpr int MaxHealth = 3;
    ValueRef<DeltaTime> DeathDuration = DeltaTime(300); // nothing falls into its cell for this time after it broke

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {HealthTool<SculptureCellObjectData>(EntityType(), MaxHealth, "Скульптура")};
    }
};

} // namespace Puzzle::Match3
