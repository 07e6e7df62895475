#include "merge/window/Skins.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"

namespace MergeGame {

namespace {

struct CurrentSkin {
    MergeSkinType type = MergeSkinType::None;
};

template <class Value>
const Value* Find(const std::map<MergeSkinType, Value>& variants, MergeSkinType skin) {
    const auto own = variants.find(skin);
    return own == variants.end() ? nullptr : &own->second;
}

} // namespace

bool SkinConfigChanger::ApplySkin(const MergeSkinsConfig::ViewData& view, MergeSkinType skin) const {
    const auto own = view.find(elementName);
    if (own == view.end()) {
        Engine::Log::Warning(Base::Format("No elementData found for key={0} elementName={1}", skin, elementName));
        return false;
    }
    const auto& [image, text, objectActive, color] = own->second;
    if (const auto* sprite = Find(image, skin))
        Object().Get<Engine::Image>()->SetSprite(Engine::App().content.Load<Engine::Sprite>(*sprite));
    if (const auto* term = Find(text, skin)) Object().Get<Engine::Text>()->SetText(Engine::Translate(*term));
    if (const auto* tint = Find(color, skin)) Object().Get<Engine::Graphic>()->SetColor(*tint);
    if (const auto* isActive = Find(objectActive, skin)) Object().SetActive(*isActive);
    return true;
}

void MergeSkinChangeRouter::SetCurrentSkin(MergeSkinType skin) { Engine::App().The<CurrentSkin>().type = skin; }

void MergeSkinChangeRouter::ApplySkin() const {
    const MergeSkinType skin = Engine::App().The<CurrentSkin>().type;
    if (skin == MergeSkinType::None || !skinsConfig) return;
    const auto view = skinsConfig->viewsData.find(viewName);
    if (view == skinsConfig->viewsData.end()) return Engine::Log::Error("There is no skin for the view " + viewName);
    for (const SkinConfigChanger* element : Object().GetAllBelow<SkinConfigChanger>(Engine::Inactive::Too))
        element->ApplySkin(view->second, skin);
}

} // namespace MergeGame
