#pragma once

#include "base/EnumNames.h"
#include "base/Math.h"
#include "engine/input/Collider2D.h"
#include "engine/ui/RectTransform.h"

#include <memory>
#include <string>

namespace Engine {
class Texture;
}

// Access to the picture that the phone shows while the application starts, for games that want to keep showing it.
// This game has its own first screen.
namespace Modules::General::Utilities {

class ISplashHelper {
public:
    virtual ~ISplashHelper() = default;
    /// Size on the screen, in pixels. Valid after LoadSplash().
    virtual Base::Vector2 SplashSize() const = 0;
    /// Returns null if there is no such picture.
    virtual std::shared_ptr<Engine::Texture> LoadSplash() = 0;
    virtual void UnloadSplash(const std::shared_ptr<Engine::Texture>& texture) = 0;
};

/// Loads the content's "splash.png". `splashType` says how the phone fits it to the screen, see CalculateSplashSize().
class SplashHelper final : public ISplashHelper {
public:
    int splashType = 0;

    Base::Vector2 SplashSize() const override { return size; }
    std::shared_ptr<Engine::Texture> LoadSplash() override;
    void UnloadSplash(const std::shared_ptr<Engine::Texture>&) override {}

private:
    Base::Vector2 size;
};

class SplashHelperUtility {
public:
    /// `splashType`: 0 = original size, or smaller if the screen is smaller; 1 = fits into the screen; 2 = fills the
    /// screen.
    static Base::Vector2 CalculateSplashSize(Base::Vector2 textureSize, int splashType = 0);
};

enum class PlatformSplashOrientation { Universal, Portrait, Landscape };
ENUM_NAMES(PlatformSplashOrientation, Universal, Portrait, Landscape);

/// Description of a start picture that the package of a platform needs.
struct PlatformSplash {
    std::string SerializedPropertyName, Description;
    int Width = 0, Height = 0; // 0 = any size
    int TargetDevice = 0;
    PlatformSplashOrientation Orientation = PlatformSplashOrientation::Universal;
    std::shared_ptr<Engine::Texture> Texture;

    bool HasFixedSize() const { return Width >= 1 && Height > 0; }
    /// Returns for example "Phone (1080x1920, Portrait)".
    std::string ToString() const;
};

/// Keeps a BoxCollider2D as large as a RectTransform. By default it uses those of its own object. For margins, use
/// Dodi::BoxCollider2dScaler.
class Box2dColliderScaler final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, rootTransform, rootCollider); }

protected:
    void Created() override;
    void LateUpdate() override { Resize(); }

private:
    void Resize();

    Engine::Ref<Engine::RectTransform> rootTransform;
    Engine::Ref<Engine::BoxCollider2D> rootCollider;
};

} // namespace Modules::General::Utilities
