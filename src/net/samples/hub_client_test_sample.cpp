/*
 * Calls a hub in each style, with and without a result or as a stream, and appends the outcomes to
 * one text. Start registers the methods that the server may call before it connects, and
 * OnHubConnected then sends all calls at once. Answers may therefore be logged in another order
 * than the calls, which is why the lines begin with a name. The type argument of a call or handler
 * says what the received data is converted to.
 */
#include "net/samples/hub_client_test_sample.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "net/samples/server/hub_names.h"

namespace net {
namespace {

using engine::Gui;

// Fields() maps the lower-case keys of the message to these members, so a received record can
// arrive as a Person.
struct Person {
  std::string Name;
  std::int64_t Age = 0;

  std::string ToText() const { return fmt::format("{}, {} years old", Name, Age); }
  static auto Fields() { return FieldList(Field("name", &Person::Name), Field("age", &Person::Age)); }
};

}  // namespace

void HubClientTestSample::Start() {
  _hub = std::make_unique<HubClient>(_serverUri);
  _hub->OnConnected = [this](HubClient&) { OnHubConnected(); };
  _hub->OnError = [this](HubClient&, const std::string& reason) { Log("failed: " + reason); };
  _hub->OnClosed = [this](HubClient&) { Log("closed"); };
  _hub->On<std::string>(HubNames::Send, [this](const std::string& text) { Log("the server sends: " + text); });
  _hub->On<Person>("meet", [this](const Person& person) { Log("meet " + person.ToText()); });
  // Two type arguments stand for two separate arguments of the call, not for a list of persons.
  _hub->On<Person, Person>("meetBoth", [this](const Person& one, const Person& other) {
    Log(fmt::format("meet {} and {}", one.ToText(), other.ToText()));
  });
  _hub->StartConnect();
  _logText = "connecting\n";
}

// Builds an error handler that owns a copy of the call's name, since the error arrives long after
// the caller's string is gone.
FutureCallback HubClientTestSample::LogError(const std::string& call) {
  return [this, call](const std::exception_ptr& error) {
    Log(fmt::format("{} failed: {}", call, engine::Describe(error)));
  };
}

void HubClientTestSample::OnHubConnected() {
  Log("connected");
  // No future is kept, so nothing is logged when this call ends.
  _hub->Invoke(HubNames::Send, {"nobody waits for this"});
  _hub->InvokeWithResult<std::string>("Describe")->OnSuccess([this](const std::string& text) {
    Log("Describe: " + text);
  });
  _hub->InvokeWithResult<int>("Add", {10, 20})
      ->OnSuccess([this](const int& sum) { Log(fmt::format("Add: {}", sum)); })
      .OnError(LogError("Add"));
  _hub->InvokeWithResult<Person>("MakePerson", {"Ada", 26})
      ->OnSuccess([this](const Person& person) { Log("MakePerson: " + person.ToText()); })
      .OnError(LogError("MakePerson"));
  _hub->InvokeWithResult<int>("Refuse", {10, 20})
      ->OnSuccess([this](const int& number) { Log(fmt::format("Refuse: {}", number)); })
      .OnError(LogError("Refuse"));
  _hub->InvokeWithResult<std::vector<int>>("Numbers", {10})
      ->OnSuccess([this](const std::vector<int>& numbers) { Log(fmt::format("Numbers: {} of them", numbers.size())); })
      .OnError(LogError("Numbers"));

  // Starts a stream and returns its future, so that the caller can still cancel it. The inner
  // handlers copy the name and do not depend on this local lambda. Items holds what has arrived,
  // which gives the total at the end, while LastAdded is the newest item.
  const auto count = [this](const std::string& name) {
    const FuturePtr<StreamItems<int>> future = _hub->Stream<int>("Count", {10, 1000});
    future->OnItem([this, name](const StreamItems<int>& items) { Log(fmt::format("{}: {}", name, items->LastAdded)); })
        .OnSuccess([this, name](const StreamItems<int>& items) {
          Log(fmt::format("{}: {} in all", name, items->Items.size()));
        })
        .OnError(LogError(name));
    return future;
  };
  count("Count");
  // Cancels right after starting. Value() is dereferenced at once, so it must already be there
  // before the first item arrives. The temporary future lives until the end of this statement.
  _hub->CancelStream(*count("Count, cancelled")->Value());
  _hub->Stream<Person>("People", {20, 2000})
      ->OnItem([this](const StreamItems<Person>& items) { Log("People: " + items->LastAdded.ToText()); })
      .OnSuccess(
          [this](const StreamItems<Person>& items) { Log(fmt::format("People: {} in all", items->Items.size())); });
}

void HubClientTestSample::DrawContent() {
  Gui::ScrollView(_scrollPosition, {}, [this] { Gui::Column([this] { Gui::Label(_logText); }); });
}

}  // namespace net
