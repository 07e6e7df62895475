#pragma once

#include "base/EnumNames.h"
#include "engine/content/Config.h"
#include "match3/rules/elements/Color.h"
#include "match3/view/binding/IconFactory.h"

#include <array>
#include <map>
#include <string>

/// Icons by what their pieces are and in which state: "IconCellObjectChip_C2", "ShadowCellObjectChip_C2".
namespace Puzzle::Match3 {

class IObjectAssetRepository;
class ViewContext;

enum class IconType : std::int32_t { Icon, Shadow };
ENUM_NAMES(IconType, Icon, Shadow);

/// The parts of a name, in their order.
enum class PatternType : std::int32_t { Base, Name, FeatureType, FeatureName, HealthId, ColorId, Direction };

class PatternNameBuilder {
public:
    PatternNameBuilder& Add(PatternType part, std::string text) {
        parts[static_cast<std::size_t>(part)] = std::move(text);
        return *this;
    }
    template <class E>
    requires std::is_enum_v<E> PatternNameBuilder& Add(PatternType part, E value) {
        return Add(part, std::string(Base::NameOf(value)));
    }
    std::string Build() const;

private:
    std::array<std::string, 7> parts;
};

namespace PatternNameUtils {
std::string GenerateColorIconName(const std::string& baseName, Color color);
std::string GenerateHealthIconName(const std::string& baseName, int health);
} // namespace PatternNameUtils

class FeatureIconFactory {
public:
    std::string BuildIconName(const IEntityData& data, IconType iconType) const;
};

/// Where the pictures lie that have such names.
class PatternIcons final : public Engine::Config {
public:
    /// What has no picture in its state has that of its kind. All shadows are alike.
    std::string AddressOf(std::string name) const;
    void Describe(Base::Fields& f) override { FIELDS(f, icons, shadow); }

private:
    std::map<std::string, std::string> icons;
    std::string shadow;
};

/// Takes its pictures from the bundle of icons that the level's assets have.
class IconFactory final : public IObjectIconFactory {
public:
    void Init(IObjectAssetRepository& assetRepository) { assets = &assetRepository; }

    std::shared_ptr<Engine::Sprite> ConstructIcon(const IEntityData& data) override;
    std::shared_ptr<Engine::Sprite> ConstructObjectiveIcon(const CellObjectGroupData& group) override;
    std::shared_ptr<Engine::Sprite> ConstructObjectiveShadow(const CellObjectGroupData& group) override;

private:
    std::shared_ptr<Engine::Sprite> Find(const IEntityData* data, IconType type) const;

    IObjectAssetRepository* assets = nullptr;
    const FeatureIconFactory featureIconFactory;
};

/// That which the scene has chosen.
std::unique_ptr<IObjectIconFactory> MakeIconFactory(const ViewContext& scene, IObjectAssetRepository& assets);

} // namespace Puzzle::Match3
