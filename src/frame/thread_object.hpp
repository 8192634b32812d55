// An object that each thread keeps from call to call, and that goes when the thread does.
#pragma once

#include <pthread.h>

#include <new>

#include "frame/workspace.hpp"

namespace xel {

// A thread_local object with a destructor would do, but for one thing: the language ends the process when there is no
// memory to register the destructor. T is made without arguments. There is one of a type in each thread.
template <class T>
class ThreadObject {
public:
    // The calling thread's object, which its first call makes; NULL where there is no memory for it.
    static T* get()
    {
        static const ThreadObject objects;
        if (!objects.valid_) return nullptr;
        if (void* const object = pthread_getspecific(objects.key_)) return static_cast<T*>(object);
        T* block = allocate<T>(1);
        if (block == nullptr) return nullptr;
        if (pthread_setspecific(objects.key_, block) == 0) return new (block) T();
        release(block);
        return nullptr;
    }

private:
    ThreadObject() : valid_(pthread_key_create(&key_, destroy) == 0) {}
    // The library may be unloaded before the threads end.
    ~ThreadObject()
    {
        if (valid_) pthread_key_delete(key_);
    }
    static void destroy(void* object)
    {
        static_cast<T*>(object)->~T();
        x04bdc(&object);
    }

    pthread_key_t key_{};
    bool valid_;
};

}  // namespace xel
