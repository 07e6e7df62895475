#pragma once

namespace Engine {

/// While one exists, Completions may be dropped uncalled: those who wait for the answer are being destroyed, too.
class NobodyWaits {
public:
    NobodyWaits();
    NobodyWaits(const NobodyWaits&) = delete;
    ~NobodyWaits();
};

} // namespace Engine
