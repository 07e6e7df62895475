/*
 * Connects the static accessors to the one live ServiceRoot through a plain pointer. The Entry
 * member sets it before the root's other members are built and clears it after they are gone.
 * Without a root Services::Find() gives null, while the accessors that use Instance() throw.
 */
#include "sdk/services/ServiceRoot.h"

#include "sdk/services/EventDispatcher.h"
#include "sdk/time/ThreadDispatcher.h"

#include <stdexcept>

namespace Modules::General {
namespace {

ServiceRoot* theRoot = nullptr;

}

ServiceRoot::Entry::Entry(ServiceRoot& root) {
    // Thrown from the constructor, so ~Entry() does not run and the first root stays in place.
    if (theRoot) throw std::logic_error("Another application has its services already");
    theRoot = &root;
    ThreadDispatcher::Initialize();
}

ServiceRoot::Entry::~Entry() { theRoot = nullptr; }

ServiceRoot& ServiceRoot::Instance() {
    if (!theRoot) throw std::logic_error("There is no application that has services");
    return *theRoot;
}

ServiceContainer& Services::Container() { return ServiceRoot::Instance().services; }

void* Services::Find(Base::TypeKey interface) { return theRoot ? theRoot->services.Find(interface) : nullptr; }

EventAggregator& EventDispatcher::Aggregator() { return ServiceRoot::Instance().events; }

InitializationQueue& InitializationQueue::Instance() { return ServiceRoot::Instance().queue; }

} // namespace Modules::General
