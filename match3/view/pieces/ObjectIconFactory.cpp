#include "match3/view/pieces/ObjectIconFactory.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "match3/rules/elements/ColorComponent.h"
#include "puzzle/data/CellObjectGroupData.h"

namespace Puzzle::Match3 {

std::shared_ptr<Engine::Sprite> ObjectIconFactory::ConstructIcon(const IEntityData& data) {
    std::string name = "match3/" + std::string(data.TypeId());
    if (const auto* object = dynamic_cast<const ICellObjectData*>(&data))
        if (const auto color = object->TryGetComponent<ColorCellObjectComponentData>();
            color && !color->Color.IsColorless())
            name += Base::NameOf(static_cast<ColorEnum>(color->Color.ColorId()));
    return Engine::App().content.Load<Engine::Sprite>(name);
}

std::shared_ptr<Engine::Sprite> ObjectIconFactory::ConstructObjectiveIcon(const CellObjectGroupData& group) {
    const auto& kinds = group.CellObjectDatas();
    return kinds.empty() ? nullptr : ConstructIcon(*kinds.front());
}

} // namespace Puzzle::Match3
