// The result of an asynchronous operation, possibly preceded by intermediate values. The operation holds the Future;
// its caller gets the FutureHandle.
//
//   client.InvokeWithResult<int>("Add", {1, 2})->OnSuccess([](const int& sum) { Show(sum); }).OnError(ShowError);
//
// Callbacks may only be used on the thread that completes the future; any thread may read the state and outcome.
#pragma once

#include <atomic>
#include <exception>
#include <functional>
#include <utility>
#include <vector>

#include "engine/base/errors.h"
#include "net/http/types.h"

namespace net {

enum class FutureState { Pending, Processing, Succeeded, Failed };

template <class T>
using FutureValueCallback = std::function<void(const T&)>;

template <class T>
class FutureHandle {
 public:
  FutureHandle() = default;
  FutureHandle(const FutureHandle&) = delete;
  virtual ~FutureHandle() = default;

  FutureState State() const { return _state; }

  // The result, or the latest intermediate value. Throws if there is none yet.
  const T& Value() const {
    if (_state != FutureState::Processing && _state != FutureState::Succeeded) {
      throw engine::InvalidOperationError("the future has no value");
    }
    return _value;
  }
  const std::exception_ptr& Error() const {
    if (_state != FutureState::Failed) throw engine::InvalidOperationError("the future has not failed");
    return _error;
  }

  // If the future has already ended, a callback for that outcome runs immediately, and any other never runs.
  FutureHandle& OnItem(FutureValueCallback<T> callback) {
    if (!HasEnded()) _itemCallbacks.push_back(std::move(callback));
    return *this;
  }
  FutureHandle& OnSuccess(FutureValueCallback<T> callback) {
    if (_state == FutureState::Succeeded) callback(_value);
    if (!HasEnded()) _successCallbacks.push_back(std::move(callback));
    return *this;
  }
  FutureHandle& OnError(FutureCallback callback) {
    if (_state == FutureState::Failed) callback(_error);
    if (!HasEnded()) _errorCallbacks.push_back(std::move(callback));
    return *this;
  }

 protected:
  bool HasEnded() const { return _state >= FutureState::Succeeded; }

  std::atomic<FutureState> _state = FutureState::Pending;  // written after the data it announces
  T _value{};
  std::exception_ptr _error;
  std::vector<FutureValueCallback<T>> _itemCallbacks;
  std::vector<FutureValueCallback<T>> _successCallbacks;
  std::vector<FutureCallback> _errorCallbacks;
};

template <class T>
class Future : public FutureHandle<T> {
 public:
  // Intermediate values: the initial one, which triggers no callbacks, and those passed to the item callbacks.
  void BeginProcess(T value) {
    _value = std::move(value);
    _state = FutureState::Processing;
  }
  void AssignItem(T value) {
    _value = std::move(value);
    const auto callbacks = this->_itemCallbacks;
    for (const auto& callback : callbacks) callback(this->Value());
  }

  // Completion. Both throw, without changing anything, if the future has already ended.
  void AssignValue(T value) {
    CheckHasNotEnded();
    _value = std::move(value);
    _state = FutureState::Succeeded;
    for (const auto& callback : TakeCallbacks(this->_successCallbacks)) callback(_value);
  }
  void Fail(std::exception_ptr error) {
    CheckHasNotEnded();
    _value = T();
    this->_error = std::move(error);
    _state = FutureState::Failed;
    for (const auto& callback : TakeCallbacks(this->_errorCallbacks)) callback(this->_error);
  }

 private:
  using FutureHandle<T>::_state;
  using FutureHandle<T>::_value;

  void CheckHasNotEnded() const {
    if (this->HasEnded()) throw engine::InvalidOperationError("the future has already ended");
  }

  // Clears the other callbacks, which will never be called.
  template <class Callbacks>
  Callbacks TakeCallbacks(Callbacks& wanted) {
    Callbacks taken = std::move(wanted);
    this->_itemCallbacks.clear();
    this->_successCallbacks.clear();
    this->_errorCallbacks.clear();
    return taken;
  }
};

}  // namespace net
