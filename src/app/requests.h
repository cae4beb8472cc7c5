// Requests that any part of the game can make without knowing the windows that answer: a choice, a short message, the
// shop.
//
//   const int answer = co_await dialogs.Ask(PromptRequest::CreateTwoChoice("Leave?", "Yes", "No")).Take(1);
//   if (answer == PromptRequest::Confirmed) ...
//   messages.Show.Execute("The store is full");
#pragma once

#include <string>
#include <vector>

#include "engine/streams/command.h"
#include "foundation/models/zerrel_pair_map.h"

namespace app {

struct PromptOption {
  int Code = 0;
  std::string Label;
};

struct PromptRequest {
  // The answers: the option with code 1 confirms, the one with code 0 declines. The back key chooses neither.
  static constexpr int Dismissed = 0;
  static constexpr int Declined = 1;
  static constexpr int Confirmed = 2;

  std::string Text;
  int State = 0;
  std::vector<PromptOption> Options;
  bool IsWarning = false;  // confirming loses something permanently

  static PromptRequest CreateTwoChoice(std::string text, std::string confirm, std::string decline) {
    return {std::move(text), 0, {{1, std::move(confirm)}, {0, std::move(decline)}}};
  }
  static PromptRequest CreateWarning(std::string text, std::string confirm, std::string decline) {
    PromptRequest request = CreateTwoChoice(std::move(text), std::move(confirm), std::move(decline));
    request.IsWarning = true;
    return request;
  }
  static PromptRequest CreateOneChoice(std::string text, std::string confirm) {
    return {std::move(text), 0, {{1, std::move(confirm)}}};
  }
};

class DialogService {
 public:
  foundation::ZerrelPairMap<PromptRequest, int> Requests;  // answered by a dialog

  foundation::ZerrelPairItem<PromptRequest, int> Ask(PromptRequest request) { return Requests.Add(std::move(request)); }
};

class MessageService {
 public:
  engine::Command<std::string> Show;
};

class ShopRequest {
 public:
  engine::Command<> Open;
};

}  // namespace app
