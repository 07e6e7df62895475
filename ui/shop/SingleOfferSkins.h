#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"

namespace Dodi {

/// How single offers look, each by its pinata: pictures for the parts of the views that show it, and how its name is
/// written.
class SingleOfferUiSkinsConfig final : public Engine::Config {
public:
    struct ViewConfig {
        std::string ViewPart; // the way to an image, "." for that of the view itself
        std::shared_ptr<Engine::Sprite> Sprite;
        void Describe(Base::Fields& f) { FIELDS(f, ViewPart, Sprite); }
    };
    struct SingleOfferView {
        std::string ViewName;
        std::vector<ViewConfig> ViewConfigs;
        void Describe(Base::Fields& f) { FIELDS(f, ViewName, ViewConfigs); }
    };
    struct OfferType {
        std::string PinataId;
        std::shared_ptr<Engine::Material> MainWindowTextMaterial;
        std::vector<SingleOfferView> Views;
        void Describe(Base::Fields& f) { FIELDS(f, PinataId, MainWindowTextMaterial, Views); }
    };
    std::vector<OfferType> OfferViews;

    /// Null for those that look as the templates do.
    static const OfferType* Find(const std::string& pinataId);

    void Describe(Base::Fields& f) override { FIELDS(f, OfferViews); }
};

} // namespace Dodi
