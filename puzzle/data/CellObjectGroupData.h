#pragma once

#include "puzzle/data/EntityData.h"

namespace Puzzle {

/// Group of cell objects that counts as one, such as in a goal, a limit or the choices of a spawner.
class CellObjectGroupData final : public CellObjectData<CellObjectGroupData> {
public:
    static constexpr std::string_view Name = "CellObjectGroup", Guid = "3D728959-4168-4CB3-8E14-15BDF88CA15C";

    CellObjectGroupData() = default;
    explicit CellObjectGroupData(std::vector<std::shared_ptr<ICellObjectData>> objects)
        : cellObjectDatas(std::move(objects)) {}

    const std::vector<std::shared_ptr<ICellObjectData>>& CellObjectDatas() const { return cellObjectDatas; }

    bool Contains(const IEntityData& data) const;

    /// Reading drops objects whose class this version does not know.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(cellObjectDatas);
        std::erase(cellObjectDatas, nullptr);
    }

protected:
    bool EqualsByContent(const IEntityData& other) const override;

private:
    std::vector<std::shared_ptr<ICellObjectData>> cellObjectDatas;
};

} // namespace Puzzle
