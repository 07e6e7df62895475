#include "merge/window/Skins.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"

namespace MergeGame {

namespace {

struct CurrentSkin {
    MergeSkinType type = MergeSkinType::None;
};

template <class Value>
const Value* Of(const std::map<MergeSkinType, Value>& variants, MergeSkinType skin) {
    const auto own = variants.find(skin);
    return own == variants.end() ? nullptr : &own->second;
}

} // namespace

template <class Part>
Part* SkinConfigChanger::Find() const {
    auto* part = Object().Get<Part>();
    if (!part)
        Engine::Log::Error(Base::Format("{0} has no {1} for its skin", elementName, Base::TypeKey::Of<Part>().Name()));
    return part;
}

void SkinConfigChanger::ShowImage(const std::string& sprite, bool hasNativeSize) const {
    auto* image = Find<Engine::Image>();
    if (!image) return;
    image->SetSprite(Engine::App().content.Load<Engine::Sprite>(sprite));
    if (hasNativeSize && image->GetSprite()) Object().Rectangle()->SetSize(image->GetSprite()->pixelSize);
}

bool SkinConfigChanger::ApplySkin(const MergeSkinsConfig& config, const std::string& viewName,
                                  MergeSkinType skin) const {
    const auto& view = config.viewsData.at(viewName);
    const auto found = view.find(elementName);
    if (found == view.end()) {
        Engine::Log::Warning(Base::Format("No elementData found for key={0} viewName={1} elementName={2} in {3}", skin,
                                          viewName, elementName, Object().Name()));
        return false;
    }
    const MergeSkinsConfig::ViewElementData& own = found->second;
    if (const auto* sprite = Of(own.image, skin)) ShowImage(*sprite, own.shouldSetNativeSize);
    if (const auto* data = Of(own.imageWithData, skin)) {
        ShowImage(data->sprite, own.shouldSetNativeSize);
        if (auto* image = Object().Get<Engine::Image>(); image && data->alpha) image->SetAlpha(*data->alpha);
        if (data->rotation) Object().SetLocalEuler({0, 0, *data->rotation});
    }
    if (const auto* sprite = Of(own.sprite, skin))
        if (auto* renderer = Find<Engine::SpriteRenderer>())
            renderer->sprite = Engine::App().content.Load<Engine::Sprite>(*sprite);
    if (const auto* term = Of(own.text, skin))
        if (auto* text = Find<Engine::Text>()) text->SetText(Engine::Translate(*term));
    if (const auto* font = Of(own.font, skin))
        if (auto* text = Find<Engine::Text>()) {
            text->SetColor(font->color);
            if (font->outlineMaterial) text->SetMaterial(font->outlineMaterial);
        }
    if (const auto* tint = Of(own.color, skin))
        if (auto* graphic = Find<Engine::Graphic>()) graphic->SetColor(*tint);
    if (const auto* isActive = Of(own.objectActive, skin)) Object().SetActive(*isActive);
    return true;
}

void MergeSkinChangeRouter::SetCurrentSkin(MergeSkinType skin) { Engine::App().The<CurrentSkin>().type = skin; }

void MergeSkinChangeRouter::ApplySkin() const {
    const MergeSkinType skin = Engine::App().The<CurrentSkin>().type;
    if (skin == MergeSkinType::None || !skinsConfig) return;
    if (!skinsConfig->viewsData.contains(viewName))
        return Engine::Log::Error("There is no skin for the view " + viewName);
    for (const SkinConfigChanger* element : Object().GetAllBelow<SkinConfigChanger>(Engine::Inactive::Too))
        element->ApplySkin(*skinsConfig, viewName, skin);
}

} // namespace MergeGame
