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

/// For a game that wants to go on with the picture that the phone shows while it starts. Ours begins with a screen of
/// its own.
namespace Modules::General::Utilities {

class ISplashHelper {
public:
    virtual ~ISplashHelper() = default;
    /// On the screen, in pixels, once it is loaded.
    virtual Base::Vector2 SplashSize() const = 0;
    /// None when there is no such picture.
    virtual std::shared_ptr<Engine::Texture> LoadSplash() = 0;
    virtual void UnloadSplash(const std::shared_ptr<Engine::Texture>& texture) = 0;
};

/// The content's "splash.png". How a phone fits it to the screen is a number in its package: here it is `splashMode`.
class SplashHelper final : public ISplashHelper {
public:
    int splashMode = 0;

    Base::Vector2 SplashSize() const override { return size; }
    std::shared_ptr<Engine::Texture> LoadSplash() override;
    void UnloadSplash(const std::shared_ptr<Engine::Texture>&) override {}

private:
    Base::Vector2 size;
};

class SplashHelperUtility {
public:
    /// 0 shows it as large as it is, or smaller; 1 as large as the whole of it fits; 2 fills the screen.
    static Base::Vector2 CalculateSplashSize(Base::Vector2 textureSize, int splashType = 0);
};

enum class PlatformSplashOrientation { Universal, Portrait, Landscape };
ENUM_NAMES(PlatformSplashOrientation, Universal, Portrait, Landscape);

/// A place for such a picture in a package.
struct PlatformSplash {
    std::string SerializedPropertyName, Description;
    int Width = 0, Height = 0; // 0 when it may have any size
    int TargetDevice = 0;
    PlatformSplashOrientation Orientation = PlatformSplashOrientation::Universal;
    std::shared_ptr<Engine::Texture> Texture;

    bool HasFixedSize() const { return Width >= 1 && Height > 0; }
    /// "Phone (1080x1920, Portrait)"
    std::string ToString() const;
};

/// Keeps an area for touches as large as a rectangle of the UI; of its own object, unless told otherwise.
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
