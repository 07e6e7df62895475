/*
 * Polls a condition in a routine on the shared SharedBehaviour object, so that code without a
 * component of its own can wait for something.
 */
#include "spare/sdk/utilities/SharedBehaviour.h"

namespace Modules::General::HelperClasses {

AsyncOperationExtension::Handle AsyncOperationExtension::StartRoutine(std::function<bool()> isDone,
                                                                      std::function<void()> finishCallback) {
    Handle handle;
    // Without an instance the handle stays empty and neither function is called.
    if (const auto shared = SharedBehaviour::Instance())
        handle.routine = shared->StartRoutine([=]() -> Engine::Routine {
            co_await Engine::Until(isDone);
            if (finishCallback) finishCallback();
        });
    return handle;
}

} // namespace Modules::General::HelperClasses
