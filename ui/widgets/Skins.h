#pragma once

#include "engine/app/Log.h"
#include "engine/content/Config.h"
#include "engine/scene/Component.h"
#include "ui/widgets/TextStyle.h"

#include <map>
#include <memory>
#include <optional>

namespace Engine {
class Sprite;
}

namespace Dodi {

/// Looks of windows in each skin, by the names of the view and of its element. An element has only the fields that
/// change, with a value for each skin.
class BaseSkinsConfig : public Engine::Config {
public:
    struct ImageWithData {
        std::string sprite;
        std::optional<float> alpha;
        std::optional<Base::Vector3> localEulerAngles;
        void Describe(Base::Fields& f) { FIELDS(f, sprite, alpha, localEulerAngles); }
    };
    template <class Value>
    using Variants = std::map<std::string, Value>;

    /// Returns null if nothing changes. Logs an error if only this skin is missing.
    template <class Value>
    static const Value* GetCurrentVariant(const Variants<Value>& variants, const std::string& skinKey) {
        if (variants.empty()) return nullptr;
        const auto variant = variants.find(skinKey);
        if (variant != variants.end()) return &variant->second;
        Engine::Log::Error("No data found for skinKey=" + skinKey);
        return nullptr;
    }

    struct ViewElementData {
        Variants<std::string> image, text; // address of a sprite; key of a localized text
        Variants<bool> objectActive;
        Variants<Base::Color> color;
        Variants<TextStyle> font;
        Variants<ImageWithData> imageWithData;
        Variants<std::string> sprite;     // of a SpriteRenderer
        bool shouldSetNativeSize = false; // the image takes the size of its picture

        /// Returns true if anything was changed. Fields without a value for this skin, or without a component for it,
        /// are left out.
        bool ApplyTo(Engine::SceneObject& element, const std::string& skinKey) const;
        /// Returns null if the element has no picture for this skin.
        std::shared_ptr<Engine::Sprite> TryFindSprite(const std::string& skinKey) const;
        void Describe(Base::Fields& f);
    };
    std::map<std::string, std::map<std::string, ViewElementData>> viewsData;

    /// Returns null if the element is not described.
    const ViewElementData* FindViewElementData(const std::string& viewName, const std::string& viewElementName) const;
    void Describe(Base::Fields& f) override { FIELDS(f, viewsData); }
};

/// An element of a view that looks different in some skins.
class SkinConfigChanger final : public Engine::Component {
public:
    /// Sets the config, and the view to which the element belongs.
    void SetData(std::shared_ptr<const BaseSkinsConfig> newConfig, std::string newViewName);
    bool ApplySkin(const std::string& skinKey) const;
    std::shared_ptr<Engine::Sprite> TryFindSprite(const std::string& skinKey) const;
    void Describe(Base::Fields& f) override { FIELDS(f, elementName); }

private:
    /// Returns the looks of this element in all skins. Null if it is not described. `skinKey` is only for the log.
    const BaseSkinsConfig::ViewElementData* FindElementData(const std::string& skinKey) const;

    std::shared_ptr<const BaseSkinsConfig> config;
    std::string viewName, elementName;
};

} // namespace Dodi
