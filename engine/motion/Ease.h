#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"

#include <memory>
#include <optional>
#include <string_view>

namespace Engine {

/// How a movement runs from 0 to 1: by a named formula, or by a curve that designers made.
class Ease {
public:
    enum Kind : unsigned char {
        Linear,
        InSine,
        OutSine,
        InOutSine,
        InQuad,
        OutQuad,
        InOutQuad,
        InCubic,
        OutCubic,
        InOutCubic,
        InQuart,
        OutQuart,
        InOutQuart,
        InQuint,
        OutQuint,
        InOutQuint,
        InExpo,
        OutExpo,
        InOutExpo,
        InCirc,
        OutCirc,
        InOutCirc,
        InBack,
        OutBack,
        InOutBack,
        InElastic,
        OutElastic,
        InOutElastic,
        InBounce,
        OutBounce,
        InOutBounce,
    };
    friend ENUM_NAMES(Kind, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic,
                      InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo,
                      InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic,
                      InOutElastic, InBounce, OutBounce, InOutBounce);

    /// `overshoot`: how far the Back kinds go beyond their ends.
    Ease(Kind kind = OutQuad, float overshoot = 1.70158f) : kind(kind), overshoot(overshoot) {}
    Ease(const Base::Curve& curve);

    /// Returns the ease with a name from data, such as "OutBack", or the default one if the name is unknown.
    static Ease Named(std::string_view name);

    /// Like Named(), but returns a curve, or nothing if the name is unknown.
    static std::optional<Base::Curve> CurveNamed(std::string_view name);

    float At(float progress) const;

private:
    Kind kind = OutQuad;
    float overshoot = 0;
    std::shared_ptr<const Base::Curve> curve;
};

} // namespace Engine
