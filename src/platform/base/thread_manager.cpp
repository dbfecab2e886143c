#include "platform/base/thread_manager.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "platform/base/timer.h"

#include <malloc.h>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>

namespace {

// Work from screens and services must never take the program down with it.
void runGuarded(const Queue::Block& block) {
  try {
    block();
  } catch (const std::exception& error) {
    logError(QString("A queued block failed: %1").arg(error.what()));
  }
}

}  // namespace

ThreadManager& ThreadManager::getInstance() {
  static auto* manager = new ThreadManager;  // workers may still queue while the program ends
  return *manager;
}

bool ThreadManager::addOperation(std::shared_ptr<Operation> operation, OperationQueue& queue) {
  static std::mutex mutex;  // two callers with the same name must not both find it free
  std::lock_guard lock(mutex);
  const auto namesake = operation->name().isEmpty() ? nullptr : queue.operationNamed(operation->name());
  if (namesake && !namesake->isCancelled()) return false;
  queue.add(std::move(operation));
  return true;
}

std::shared_ptr<Operation> ThreadManager::operationWithName(const QString& name,
                                                            const OperationQueue& queue) {
  return queue.operationNamed(name);
}

void ThreadManager::executeInMainThreadWithBlock(Queue::Block block) {
  runOnMain([block = std::move(block)] { runGuarded(block); });
}

void ThreadManager::executeInBackgroundWithBlock(Queue::Block work, Queue::Block completion) {
  executeInBackgroundWithBlock(std::move(work), getInstance().otherOperQueue(), std::move(completion));
}

void ThreadManager::executeInBackgroundWithBlock(Queue::Block work, OperationQueue& queue,
                                                 Queue::Block completion) {
  queue.async([work = std::move(work), completion = std::move(completion)] {
    runGuarded(work);
    if (completion) executeInMainThreadWithBlock(completion);
  });
}

bool ThreadManager::executeApartWithBlock(Queue::Block work) {
  try {
    std::thread(std::move(work)).detach();
    return true;
  } catch (const std::system_error& error) {
    logError(QString("No thread is left: %1").arg(error.what()));
    return false;
  }
}

void ThreadManager::returnFreeMemorySoon() {
  constexpr double kSettles = 3;
  runAfter(
      kSettles, [] { ::malloc_trim(0); }, getInstance().otherOperQueue());
}
