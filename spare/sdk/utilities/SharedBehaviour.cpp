#include "spare/sdk/utilities/SharedBehaviour.h"

namespace Modules::General::HelperClasses {
namespace {

Engine::Routine Run(Engine::Routine routine, std::function<void()> finishCallback) {
    if (co_await routine && finishCallback) finishCallback();
}

Engine::Routine Wait(std::function<bool()> isDone) { co_await Engine::Until(std::move(isDone)); }

} // namespace

Engine::RoutineHandle AsyncOperationExtension::StartRoutine(Engine::Routine routine,
                                                            std::function<void()> finishCallback) {
    const auto shared = SharedBehaviour::Instance();
    return shared ? shared->StartRoutine(Run(std::move(routine), std::move(finishCallback))) : Engine::RoutineHandle();
}

Engine::RoutineHandle AsyncOperationExtension::StartRoutine(std::function<bool()> isDone,
                                                            std::function<void()> finishCallback) {
    return StartRoutine(Wait(std::move(isDone)), std::move(finishCallback));
}

} // namespace Modules::General::HelperClasses
