#pragma once
#include "engine/base/Fields.h"

/// Gives the service of a class, by the class's name, or nothing.
struct IServiceProvider {
    virtual ~IServiceProvider() = default;
    virtual void* GetService(std::string_view className) = 0;
};

/// The only way by which the rules reach services: they run in the client and in the server.
class CommonServiceProvider {
public:
    static inline thread_local IServiceProvider* Provider = nullptr;  // a server may run beside a client, on its own thread

    template <class T> static T* Get() { return Provider ? static_cast<T*>(Provider->GetService(ClassName<T>())) : nullptr; }
};
