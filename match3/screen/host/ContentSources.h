#pragma once

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "match3/session/Assets.h"
#include "match3/session/Localization.h"
#include "match3/view/pieces/PatternNames.h"

// Assets and texts for levels, taken from the content shipped with the game.
namespace Puzzle::Match3 {

/// Loads assets of levels from the folders "match3" of the content.
class ContentRepository final : public IObjectAssetRepository {
public:
    /// Levels load no binary assets from this repository.
    std::optional<std::string> GetBinaryAsset(const AssetId& assetId) override {
        throw std::logic_error("Binary assets are not implemented here: " + assetId.Id);
    }

protected:
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId,
                               const AssetId& assetId) override {
        Engine::Content& content = Engine::App().content;
        if (assetBundleId == Match3AssetRepositoryKeys::MatchIconsBundle)
            return content.Load(kind, content.Load<PatternIcons>("match3/Icons")->AddressOf(assetId.Id));
        return content.Load(kind, "match3/" + assetId.Id);
    }
};

class LanguageSource final : public ILocalizationSource {
public:
    std::string LocaleName() const override { return Engine::App().languages.Current(); }
    std::optional<std::string> TryGetText(const LocalizationId& id) const override {
        const std::string* text = Engine::App().languages.Find(id.Id);
        return text ? std::optional(*text) : std::nullopt;
    }
};

} // namespace Puzzle::Match3
