#pragma once

#include "base/Fields.h"

#include <string>

/// Object with fields and an action that can be found by their names.
struct Lamp {
    int power = 40;
    std::string shade = "green";
    bool isOn = false;
    void Switch() { isOn = !isOn; }
    void Describe(Base::Fields& f) {
        f.Remote("power", power)("shade", shade)("isOn", isOn).Action<&Lamp::Switch>("Switch", this);
    }
};
