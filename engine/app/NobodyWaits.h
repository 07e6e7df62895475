#pragma once

namespace Engine {

/// As long as it lives, a dropped Completion is no mistake: those who wait for the answer go, too.
class NobodyWaits {
public:
    NobodyWaits();
    NobodyWaits(const NobodyWaits&) = delete;
    ~NobodyWaits();
};

} // namespace Engine
