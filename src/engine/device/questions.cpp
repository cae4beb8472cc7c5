/*
 * Holds the waiting questions in the order in which they were asked and passes each chosen answer
 * to the question's callback. A question leaves the list by being answered or when its owner ends.
 */
#include "engine/device/questions.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/errors.h"

namespace engine {

bool Questions::HoldGame() const { return std::ranges::any_of(_waiting, &Question::holdsGame); }

void Questions::Answer(std::size_t question, int answer) {
  // The callback is moved out and its question erased before the call, so that it may ask or
  // answer others while the list is consistent.
  const auto then = std::move(_waiting.at(question).then);
  _waiting.erase(_waiting.begin() + static_cast<std::ptrdiff_t>(question));
  const Running running;
  then(answer);
}

void Questions::Answer(std::string_view answer) {
  for (std::size_t i = 0; i < _waiting.size(); ++i) {
    const auto& answers = _waiting[i].answers;
    const auto found = std::ranges::find(answers, answer);
    if (found != answers.end()) return Answer(i, static_cast<int>(found - answers.begin()));
  }
  throw InvalidOperationError(fmt::format("no question waits for the answer \"{}\"", answer));
}

void Questions::AnswerAll() {
  // The count is fixed beforehand: if two wait and the first answer asks a third, the third stays
  // for the next call. The check for an empty list covers callbacks that remove questions.
  for (auto count = _waiting.size(); count > 0 && !_waiting.empty(); --count) Answer(0, 0);
}

void Questions::Ask(Owner& owner, Question question) {
  question.number = ++_lastNumber;
  _waiting.push_back(std::move(question));
  // Positions shift as questions are answered, so the number identifies this one; if it is already
  // gone, nothing is erased. The handler keeps `this`, so the list must outlive the owner.
  owner.WhenEnded(
      [this, number = _lastNumber] { std::erase_if(_waiting, [&](const Question& q) { return q.number == number; }); });
}

}  // namespace engine
