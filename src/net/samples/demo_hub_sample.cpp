/*
 * Drives one connection with three hubs and draws what comes back, mostly as one titled section
 * for each kind of call. Start opens the connection, and the calls go out once it reports that it
 * is connected. Results, failures, progress and calls from the server arrive in callbacks, which
 * store texts, numbers or log lines in members. The Draw methods read those members, so they need
 * not know which calls are still open. The callbacks hold a plain this, so the objects they write
 * to must outlive the connection.
 */
#include "net/samples/demo_hub_sample.h"

#include <fmt/format.h>

#include "engine/graphics/screen.h"
#include "net/json/json_mapper.h"
#include "net/samples/server/hub_names.h"

namespace net {
namespace {

using engine::Gui;

// The names given in Fields() are the keys of the mapped record, so renaming a member changes
// nothing for the server, but renaming a key does.
struct AddressRecord {
  std::string street, town;

  static auto Fields() {
    return FieldList(Field("street", &AddressRecord::street), Field("town", &AddressRecord::town));
  }
};

// MakeCalls fills this by position, so the order of the members matters. The address is mapped
// through its own Fields() and becomes a record within the record.
struct PersonRecord {
  std::string name;
  int age = 0;
  AddressRecord address;

  static auto Fields() {
    return FieldList(Field("name", &PersonRecord::name), Field("age", &PersonRecord::age),
                     Field("address", &PersonRecord::address));
  }
};

constexpr const char* StateTitle = "A value that travels with every call";

// Section n has the title at index n - 1, so section 14 gets StateTitle. The order must match the
// section numbers used by the callbacks, and there must be SectionCount titles, since Draw reads
// up to index 16.
constexpr const char* Titles[] = {"The server calls one of us",
                                  "The server calls twice",
                                  "A call that may succeed or fail",
                                  "A call with progress",
                                  "A call with a result",
                                  "A call that fails at once",
                                  "A call that fails later",
                                  "A call that the hub refuses",
                                  "A record as the argument",
                                  "A list as the argument",
                                  "A record that comes back with the hub's state",
                                  "A list of records as the argument",
                                  "Two methods with the same name",
                                  StateTitle,
                                  "A call without a result",
                                  "A result as it is",
                                  "Calls from the server"};

void DrawSection(const char* title, const GuiHelper::Content& content) {
  Gui::Label(title, {.color = engine::Color::FromHex(0xffd27a)});
  GuiHelper::DrawIndented(content);
  Gui::Space(10);
}

}  // namespace

DemoHub::DemoHub() : HubProxy("demo") { RegisterMethods(); }

// Runs in the constructor, so the handlers are in place before Start hands the hub to a
// connection.
void DemoHub::RegisterMethods() {
  // An argument that is not a string leaves the text empty.
  On("greeted", [this](HubProxy&, const MethodCallMessage& call) {
    const std::string* const text = call.Arguments.at(0).If<std::string>();
    Section(1) = text ? *text : "";
  });
  // The section's own text remembers the first call: while it is empty the call is the first, and
  // every later one finds it filled.
  On("blinked", [this](HubProxy&, const MethodCallMessage& call) {
    call.Arguments.at(0);
    Section(2) = Section(2).empty() ? "called once" : "called again";
  });
  // Shares section 3 with the outcome of FlipCoin, so the one that arrives last is shown.
  On("counted",
     [this](HubProxy&, const MethodCallMessage& call) { Section(3) = "result: " + call.Arguments.at(0).ToText(); });
  On("noted", [this](HubProxy&, const MethodCallMessage& call) {
    _invocations.Add(fmt::format("{}, the state is {}", call.Arguments.at(0).ToText(), State["lamp"].ToText()));
  });
}

// The callback keeps its own copies of the number and the text, because it runs after this method
// has returned.
HubResultCallback DemoHub::ShowText(int section, std::string text) {
  return [this, section, text](HubProxy&, const ClientMessage&, const ResultMessage&) { Section(section) = text; };
}

HubResultCallback DemoHub::ShowResult(int section, std::string before) {
  return [this, section, before](HubProxy&, const ClientMessage&, const ResultMessage& result) {
    Section(section) = before + result.ReturnValue.ToText();
  };
}

HubFailureCallback DemoHub::ShowFailure(int section) {
  return [this, section](HubProxy&, const ClientMessage&, const FailureMessage& failure) {
    Section(section) = "failed: " + failure.ErrorMessage;
  };
}

// Sends the calls without waiting for answers; the section number held by a callback decides where
// its answer appears. After the method's name come its arguments, then the callbacks for the
// result, the failure and the progress, so {} skips one that is not needed.
void DemoHub::MakeCalls() {
  const Value person = JsonMapper::ToValue(PersonRecord{"Ada", 20, {"Lamp Street 3", "Undermoor"}});
  Call("Wake");
  Call("GetWeather", {}, ShowResult(5, "the weather: "));
  Call("FailAtOnce", {}, {}, ShowFailure(6));
  Call("FailLater", {}, {}, ShowFailure(7));
  Call("Refuse", {}, {}, ShowFailure(8));
  // Either outcome lands in section 3, since both callbacks carry the same number.
  Call("FlipCoin", {}, ShowResult(3, "result: "), ShowFailure(3));
  Call("Introduce", {person}, ShowResult(9, "the server met "));
  Call("AddAll", {ValueList{1, 2, 3}}, ShowText(10, "the server took the list"));
  // Reads the state rather than the result, and does so only when the answer is there. A state
  // that cannot be encoded adds nothing to the text.
  Call("MoveHouse", {person}, [this](HubProxy&, const ClientMessage&, const ResultMessage&) {
    Section(11) = "the state has " + MapperJsonEncoder().Encode(State["person"]).value_or("");
  });
  Call("IntroduceAll", {ValueList{person, person, person}}, ShowText(12, "the server met all of them"));
  Dig();
  CallOverload();
  // Must come before GetLamp, which is answered from the state sent along with the call.
  State["lamp"] = "lit";
  Call("GetLamp", {}, ShowResult(14, "the lamp is "));
  Call("Rest", {}, ShowText(15, "done"));
  Call("GetMotto", {}, ShowResult(16, ""));
}

// Uses one label for both phases: progress messages overwrite it with a percentage until the
// result replaces that text. Tidy is called from the result's callback, so it cannot start before
// the digging has ended.
void DemoHub::Dig() {
  const auto onResult = [this](HubProxy&, const ClientMessage&, const ResultMessage& result) {
    _progressText = result.ReturnValue.ToText();
    Call("Tidy");
  };
  // A progress of 12.5 moves the slider to 12.5 and gives "12.5 % of the tunnel".
  const auto onProgress = [this](HubProxy&, const ClientMessage&, const ProgressMessage& message) {
    _progress = message.Progress;
    _progressText = fmt::format("{} % of the tunnel", _progress);
  };
  Call("Dig", {"a tunnel"}, onResult, {}, onProgress);
}

// Calls the same name without an argument and then with 101, so only the arguments tell the two
// apart. The second call is nested in the first one's callback, which keeps the two lines in
// order.
void DemoHub::CallOverload() {
  Call("Light", {}, [this](HubProxy&, const ClientMessage&, const ResultMessage&) {
    Section(13) = "one lamp is lit";
    Call("Light", {101}, [this](HubProxy&, const ClientMessage&, const ResultMessage& result) {
      _secondOverload = fmt::format("and then {}", result.ReturnValue.ToText());
    });
  });
}

// Most sections are a single label. Sections 4, 13 and 17 have members of their own for a slider,
// a second line and a log, and section 1 puts a prefix before its text.
void DemoHub::Draw() {
  for (int section = 1; section <= SectionCount; ++section) {
    DrawSection(Titles[section - 1], [&] {
      if (section == 4) {
        Gui::Column([&] {
          Gui::Label(_progressText);
          Gui::Slider(static_cast<float>(_progress), 0, 100);
        });
      } else if (section == 13) {
        Gui::Column([&] {
          Gui::Label(Section(section));
          Gui::Label(_secondOverload);
        });
      } else if (section == 17) {
        _invocations.Draw(static_cast<float>(engine::Screen::Size().x - 40), 270);
      } else {
        Gui::Label(section == 1 ? fmt::format("it said: {}", Section(1)) : Section(section));
      }
    });
  }
}

TypedDemoHub::TypedDemoHub() : HubProxy("typed") {
  On(HubNames::Send, [this](HubProxy&, const MethodCallMessage& call) {
    _clientMethodText = fmt::format("{} sent {}", call.Arguments.at(0).ToText(), call.Arguments.at(1).ToText());
  });
}

// The answer's content is ignored; its arrival alone changes the label.
void TypedDemoHub::Echo(const std::string& text) {
  Call("Echo", {text},
       [this](HubProxy&, const ClientMessage&, const ResultMessage&) { _callAnswer = "the echo came"; });
}

void TypedDemoHub::Draw() {
  DrawSection("A hub with types of its own", [this] {
    Gui::Column([this] {
      Gui::Label(_callAnswer);
      Gui::Label(_clientMethodText);
    });
  });
}

// The encoder and OnConnected are set before Open, so that they are in place when the connection
// is made and the first calls are encoded.
void DemoHubSample::Start() {
  _connection = std::make_unique<HubConnection>(_hubUri, HubList{_demoHub, _typedDemoHub, _plainHub});
  _connection->JsonEncoder = std::make_shared<MapperJsonEncoder>();
  _connection->OnConnected = [this](HubConnection&) { MakeCalls(); };
  _connection->Open();
}

void DemoHubSample::MakeCalls() {
  _demoHub->MakeCalls();
  _typedDemoHub->Echo("hello");
  // DemoHub sets "lamp" only in its own state, not in this hub's, so the answer may hold no value
  // and needs a text for that case.
  _plainHub->Call("GetLamp", {}, [this](HubProxy&, const ClientMessage&, const ResultMessage& result) {
    const Value& lamp = result.ReturnValue;
    _plainHubResult = "the lamp is " + (lamp.IsNone() ? "unknown here" : lamp.ToText());
  });
}

void DemoHubSample::DrawContent() {
  Gui::ScrollView(_scrollPosition, {}, [this] {
    _demoHub->Draw();
    _typedDemoHub->Draw();
    DrawSection(StateTitle, [this] { Gui::Label(_plainHubResult); });
  });
}

}  // namespace net
