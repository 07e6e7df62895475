#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Material.h"
#include "engine/scene/Component.h"
#include "merge/rules/SaveData.h"

#include <map>

namespace MergeGame {

/// What parts of the windows look like while the event wears a skin, by the names of the view and of its element. What
/// is not said of a skin stays as it is.
class MergeSkinsConfig final : public Engine::Config {
public:
    struct Font {
        Base::Color color;
        std::shared_ptr<Engine::Material> outlineMaterial;
        void Describe(Base::Fields& f) { FIELDS(f, color, outlineMaterial); }
    };
    struct ImageWithData {
        std::string sprite;
        std::optional<float> alpha, rotation;
        void Describe(Base::Fields& f) { FIELDS(f, sprite, alpha, rotation); }
    };
    struct ViewElementData {
        std::map<MergeSkinType, std::string> image, text; // a sprite; a term
        std::map<MergeSkinType, bool> objectActive;
        std::map<MergeSkinType, Base::Color> color;
        std::map<MergeSkinType, Font> font;
        std::map<MergeSkinType, ImageWithData> imageWithData;
        std::map<MergeSkinType, std::string> sprite; // of a SpriteRenderer
        bool shouldSetNativeSize = false;            // the image takes the size of its picture
        void Describe(Base::Fields& f) {
            FIELDS(f, image, text, objectActive, color, font, imageWithData, sprite, shouldSetNativeSize);
        }
    };
    using ViewData = std::map<std::string, ViewElementData>;
    std::map<std::string, ViewData> viewsData;

    void Describe(Base::Fields& f) override { FIELDS(f, viewsData); }
};

/// An element of a view that looks different in some skins.
class SkinConfigChanger final : public Engine::Component {
public:
    /// False, with a complaint, when the view says nothing of it.
    bool ApplySkin(const MergeSkinsConfig& config, const std::string& viewName, MergeSkinType skin) const;
    void Describe(Base::Fields& f) override { FIELDS(f, elementName); }

private:
    /// What the skin wants to change. Null, with a complaint, when this element has none.
    template <class Part>
    Part* Find() const;
    void ShowImage(const std::string& sprite, bool hasNativeSize) const;

    std::string elementName;
};

/// Gives all elements below it the skin of the running event, whenever they come.
class MergeSkinChangeRouter final : public Engine::Component {
public:
    /// Of the event; what is there already changes when it comes the next time.
    static void SetCurrentSkin(MergeSkinType skin);
    void ApplySkin() const;

    void Describe(Base::Fields& f) override { FIELDS(f, skinsConfig, viewName); }

protected:
    void Enabled() override { ApplySkin(); }

private:
    std::shared_ptr<MergeSkinsConfig> skinsConfig;
    std::string viewName;
};

} // namespace MergeGame
