#include "ui/widgets/Skins.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/text/Languages.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"

namespace Dodi {

static std::shared_ptr<Engine::Sprite> PictureNamed(const std::string& name) {
    return Engine::App().content.Load<Engine::Sprite>(name);
}

// --- BaseSkinsConfig

void BaseSkinsConfig::ViewElementData::Describe(Base::Fields& f) {
    FIELDS(f, image, text, objectActive, color, font, imageWithData, sprite, shouldSetNativeSize);
}

/// Also sets the key of a TermText, so that the text stays when the language changes.
static void Say(Engine::SceneObject& element, Engine::Text& text, const std::string& term) {
    if (auto* own = element.Get<Engine::TermText>()) own->SetTerm(term);
    text.SetText(Engine::Translate(term));
}

bool BaseSkinsConfig::ViewElementData::ApplyTo(Engine::SceneObject& element, const std::string& skinKey) const {
    bool hasChanged = false;
    const auto change = [&]<class Value>(const Variants<Value>& variants, auto* part, auto&& apply) {
        const Value* const own = GetCurrentVariant(variants, skinKey);
        if (!own || !part) return;
        apply(*part, *own);
        hasChanged = true;
    };
    const auto show = [&](Engine::Image& shown, const std::string& picture) {
        shown.SetSprite(PictureNamed(picture));
        if (shouldSetNativeSize && shown.GetSprite()) element.Rectangle()->SetSize(shown.GetSprite()->pixelSize);
    };
    auto* const picture = element.Get<Engine::Image>();
    auto* const words = element.Get<Engine::Text>();
    change(image, picture, show);
    change(imageWithData, picture, [&](Engine::Image& shown, const ImageWithData& data) {
        show(shown, data.sprite);
        if (data.alpha) shown.SetAlpha(*data.alpha);
        if (data.localEulerAngles) element.SetLocalEuler(*data.localEulerAngles);
    });
    change(sprite, element.Get<Engine::SpriteRenderer>(),
           [](Engine::SpriteRenderer& shown, const std::string& name) { shown.sprite = PictureNamed(name); });
    change(text, words, [&](Engine::Text& shown, const std::string& term) { Say(element, shown, term); });
    change(font, words, [](Engine::Text& shown, const TextStyle& style) { style.ApplyTo(shown); });
    change(color, element.Get<Engine::Graphic>(),
           [](Engine::Graphic& shown, const Base::Color& tint) { shown.SetColor(tint); });
    change(objectActive, &element, [](Engine::SceneObject& shown, bool isActive) { shown.SetActive(isActive); });
    return hasChanged;
}

std::shared_ptr<Engine::Sprite> BaseSkinsConfig::ViewElementData::TryFindSprite(const std::string& skinKey) const {
    if (const auto* data = GetCurrentVariant(imageWithData, skinKey)) return PictureNamed(data->sprite);
    const std::string* const own = GetCurrentVariant(image, skinKey);
    return own ? PictureNamed(*own) : nullptr;
}

const BaseSkinsConfig::ViewElementData* BaseSkinsConfig::FindViewElementData(const std::string& viewName,
                                                                             const std::string& viewElementName) const {
    if (const auto view = viewsData.find(viewName); view != viewsData.end())
        if (const auto own = view->second.find(viewElementName); own != view->second.end()) return &own->second;
    return nullptr;
}

// --- SkinConfigChanger

void SkinConfigChanger::SetData(std::shared_ptr<const BaseSkinsConfig> newConfig, std::string newViewName) {
    config = std::move(newConfig);
    viewName = std::move(newViewName);
}

const BaseSkinsConfig::ViewElementData* SkinConfigChanger::Find(const std::string& skinKey) const {
    if (!config) return nullptr;
    const auto* const own = config->FindViewElementData(viewName, elementName);
    if (!own)
        Engine::Log::Warning(Base::Format("No elementData found for key={0} viewName={1} elementName={2} in {3}",
                                          skinKey, viewName, elementName, Object().Name()));
    return own;
}

bool SkinConfigChanger::ApplySkin(const std::string& skinKey) const {
    const auto* const own = Find(skinKey);
    return own && own->ApplyTo(Object(), skinKey);
}

std::shared_ptr<Engine::Sprite> SkinConfigChanger::TryFindSprite(const std::string& skinKey) const {
    const auto* const own = Find(skinKey);
    return own ? own->TryFindSprite(skinKey) : nullptr;
}

} // namespace Dodi
