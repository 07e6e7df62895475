#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"

#include <optional>

namespace Dodi {

/// How single offers look, each by its pinata: pictures for the parts of the views that show it, and how its name, its
/// timer and its rewards are written.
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
        std::optional<TextGradient> EventNameTextGradient;        // there, too
        /// Around the timer of the card in the bank, and below that of the other cards.
        Base::Color MainWindowNameOutlineColor = Base::Color::Clear;
        std::vector<SingleOfferView> Views;
        void Describe(Base::Fields& f) {
            FIELDS(f, PinataId, MainWindowNameOutlineColor, MainWindowTextMaterial, EventNameTextGradient, Views);
        }
    };
    std::vector<OfferType> OfferViews;

    /// Null for those that look as the templates do.
    static const OfferType* Find(const std::string& pinataId);

    void Describe(Base::Fields& f) override { FIELDS(f, OfferViews); }
};

} // namespace Dodi
