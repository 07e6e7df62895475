/*
 * Gives the elements of a window their look in a skin. A SkinConfigChanger receives the shared
 * config and its view's name through SetData(), then finds its own entry by the names of view and
 * element. That entry holds a map from skin to value for each property, and the values go to the
 * matching components of the object. Before SetData() no entry is found, so ApplySkin() returns
 * false and TryFindSprite() returns null.
 */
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

static std::shared_ptr<Engine::Sprite> LoadSprite(const std::string& name) {
    return Engine::App().content.Load<Engine::Sprite>(name);
}

// --- BaseSkinsConfig

void BaseSkinsConfig::ViewElementData::Describe(Base::Fields& f) {
    FIELDS(f, image, text, objectActive, color, font, imageWithData, sprite, shouldSetNativeSize);
}

/// Also sets the key of a TermText, so that the text stays when the language changes.
static void SetTerm(Engine::SceneObject& element, Engine::Text& text, const std::string& term) {
    if (auto* termText = element.Get<Engine::TermText>()) termText->SetTerm(term);
    text.SetText(Engine::Translate(term));
}

bool BaseSkinsConfig::ViewElementData::ApplyTo(Engine::SceneObject& element, const std::string& skinKey) const {
    bool hasChanged = false;
    // The step shared by all properties: it hands the value for this skin to the component and
    // notes the change. Without a value or without the component nothing happens, so an entry may
    // describe more than its object can show.
    const auto change = [&]<class Value>(const Variants<Value>& variants, auto* part, auto&& apply) {
        const Value* const variant = GetCurrentVariant(variants, skinKey);
        if (!variant || !part) return;
        apply(*part, *variant);
        hasChanged = true;
    };
    const auto show = [&](Engine::Image& shown, const std::string& spriteName) {
        shown.SetSprite(LoadSprite(spriteName));
        // The size comes from the picture that was just set. If there is none, the old size stays.
        if (shouldSetNativeSize && shown.GetSprite()) element.Rectangle()->SetSize(shown.GetSprite()->pixelSize);
    };
    auto* const imageComponent = element.Get<Engine::Image>();
    auto* const textComponent = element.Get<Engine::Text>();
    change(image, imageComponent, show);
    // Runs after the plain image, so this picture stays if both have a value for the skin. A
    // missing alpha or angle leaves what the element had before.
    change(imageWithData, imageComponent, [&](Engine::Image& shown, const ImageWithData& data) {
        show(shown, data.sprite);
        if (data.alpha) shown.SetAlpha(*data.alpha);
        if (data.localEulerAngles) element.SetLocalEuler(*data.localEulerAngles);
    });
    change(sprite, element.Get<Engine::SpriteRenderer>(),
           [](Engine::SpriteRenderer& shown, const std::string& name) { shown.sprite = LoadSprite(name); });
    change(text, textComponent, [&](Engine::Text& shown, const std::string& term) { SetTerm(element, shown, term); });
    change(font, textComponent, [](Engine::Text& shown, const TextStyle& style) { style.ApplyTo(shown); });
    change(color, element.Get<Engine::Graphic>(),
           [](Engine::Graphic& shown, const Base::Color& tint) { shown.SetColor(tint); });
    change(objectActive, &element, [](Engine::SceneObject& shown, bool isActive) { shown.SetActive(isActive); });
    return hasChanged;
}

std::shared_ptr<Engine::Sprite> BaseSkinsConfig::ViewElementData::TryFindSprite(const std::string& skinKey) const {
    // The order matches ApplyTo(), where imageWithData also wins over image. Names meant for a
    // SpriteRenderer are not searched.
    if (const auto* data = GetCurrentVariant(imageWithData, skinKey)) return LoadSprite(data->sprite);
    const std::string* const variant = GetCurrentVariant(image, skinKey);
    return variant ? LoadSprite(*variant) : nullptr;
}

const BaseSkinsConfig::ViewElementData* BaseSkinsConfig::FindViewElementData(const std::string& viewName,
                                                                             const std::string& viewElementName) const {
    if (const auto view = viewsData.find(viewName); view != viewsData.end())
        if (const auto element = view->second.find(viewElementName); element != view->second.end())
            return &element->second;
    return nullptr;
}

// --- SkinConfigChanger

void SkinConfigChanger::SetData(std::shared_ptr<const BaseSkinsConfig> newConfig, std::string newViewName) {
    config = std::move(newConfig);
    viewName = std::move(newViewName);
}

const BaseSkinsConfig::ViewElementData* SkinConfigChanger::FindElementData(const std::string& skinKey) const {
    // A config that has not been set yet is passed over silently; only an element absent from an
    // existing config is logged.
    if (!config) return nullptr;
    const auto* const element = config->FindViewElementData(viewName, elementName);
    if (!element)
        Engine::Log::Warning(Base::Format("No elementData found for key={0} viewName={1} elementName={2} in {3}",
                                          skinKey, viewName, elementName, Object().Name()));
    return element;
}

bool SkinConfigChanger::ApplySkin(const std::string& skinKey) const {
    const auto* const element = FindElementData(skinKey);
    // False means either that the element is not described or that no property had both a value
    // and a component.
    return element && element->ApplyTo(Object(), skinKey);
}

std::shared_ptr<Engine::Sprite> SkinConfigChanger::TryFindSprite(const std::string& skinKey) const {
    const auto* const element = FindElementData(skinKey);
    return element ? element->TryFindSprite(skinKey) : nullptr;
}

} // namespace Dodi
