#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"

#include <optional>

namespace Dodi {

/// Looks of single offers: pictures for parts of the views, and materials and colors of texts. The config of an offer
/// names a pinata, which selects its look.
class SingleOfferUiSkinsConfig final : public Engine::Config {
public:
    struct ViewConfig {
        std::string ViewPart; // path of an image; "." = the view itself
        std::shared_ptr<Engine::Sprite> Sprite;
        void Describe(Base::Fields& f) { FIELDS(f, ViewPart, Sprite); }
    };
    struct SingleOfferView {
        std::string ViewName;
        std::vector<ViewConfig> ViewConfigs;
        std::shared_ptr<Engine::Material> RewardsTextMaterial;
        void Describe(Base::Fields& f) { FIELDS(f, ViewName, ViewConfigs, RewardsTextMaterial); }
    };
    struct TextGradient {
        Base::Color top, bottom;
        void Describe(Base::Fields& f) { FIELDS(f, top, bottom); }
    };
    struct OfferType {
        std::string PinataId;
        std::shared_ptr<Engine::Material> MainWindowTextMaterial; // of the name and the timer in the window
        std::optional<TextGradient> EventNameTextGradient;        // of the name in the window
        /// Colors the outline of the timer on the card in the bank, and the shadow of the timer on other cards.
        Base::Color MainWindowNameOutlineColor = Base::Color::Clear;
        std::vector<SingleOfferView> Views;
        void Describe(Base::Fields& f) {
            FIELDS(f, PinataId, MainWindowNameOutlineColor, MainWindowTextMaterial, EventNameTextGradient, Views);
        }
    };
    std::vector<OfferType> OfferViews;

    /// Returns null if the offer looks as the templates do.
    static const OfferType* Find(const std::string& pinataId);

    void Describe(Base::Fields& f) override { FIELDS(f, OfferViews); }
};

} // namespace Dodi
