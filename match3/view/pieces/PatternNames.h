#pragma once

#include "base/EnumNames.h"
#include "engine/content/Config.h"
#include "match3/rules/elements/Color.h"
#include "match3/view/binding/IconFactory.h"

#include <array>
#include <map>
#include <string>

// Icons that are found by the type and the state of a piece, such as "IconCellObjectChip_C2".
namespace Puzzle::Match3 {

class IObjectAssetRepository;
class ViewContext;

enum class IconType : std::int32_t { Icon, Shadow };
ENUM_NAMES(IconType, Icon, Shadow);

/// Parts of an icon's name, in their order.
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

/// Addresses of sprites by the names of icons.
class PatternIcons final : public Engine::Config {
public:
    /// Returns the address of an icon's sprite. If a state, such as a colour, has none, returns that of the type. All
    /// shadows share one sprite.
    std::string AddressOf(std::string name) const;
    void Describe(Base::Fields& f) override { FIELDS(f, icons, shadow); }

private:
    std::map<std::string, std::string> icons;
    std::string shadow;
};

/// Takes icons from the icon bundle in the assets of the level.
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

/// Creates the icon factory that `context` has chosen by HasPatternIcons.
std::unique_ptr<IObjectIconFactory> MakeIconFactory(const ViewContext& context, IObjectAssetRepository& assets);

} // namespace Puzzle::Match3
