#pragma once

namespace Engine {

/// While an object of this class exists, Completions may be dropped uncalled without an error, because their receivers
/// are being destroyed, too.
class AllowDroppedCompletions {
public:
    AllowDroppedCompletions();
    AllowDroppedCompletions(const AllowDroppedCompletions&) = delete;
    ~AllowDroppedCompletions();
};

} // namespace Engine
