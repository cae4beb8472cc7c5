#include "engine/physics/physics_world.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/objects/transform.h"
#include "engine/physics/box2d.h"
#include "engine/physics/collider.h"
#include "engine/physics/joint.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigidbody.h"

namespace engine {
namespace {

// Lighter bodies are squeezed out from under their load.
constexpr float MinMass = 0.02f;
// Smaller shapes are lost in the distance that Box2D keeps between shapes.
constexpr float MinEdge = 0.005f;
constexpr float MinArea = 1e-5f;
// Crowds of bodies in one place would stall the game for minutes; levels in play have at most 75 contacts. Beyond this
// number, bodies are simulated less exactly: one that crosses half a cell in a step can slip through something.
constexpr int ManyContacts = 500;
// Beyond this number, bodies no longer push each other. Each keeps a few contacts with the ground, which are enough to
// rest on it.
constexpr int MaxContacts = 2000;
constexpr int MaxGroundContacts = 8;
// Rounding moves a shape by less than this within its body.
constexpr float SameForm = 1e-4f;

// Beyond this, floats are too coarse for physics. NaN counts as outside.
bool IsWithinWorld(float x, float y) { return std::abs(x) < 1e6f && std::abs(y) < 1e6f; }

struct Place {
  explicit Place(const Transform& transform)
      : position(ToBox2D(transform.Position().XY())), angle(transform.Rotation() * DegreesToRadians) {}
  bool IsUsable() const { return IsWithinWorld(position.x, position.y) && std::isfinite(angle); }
  void Give(b2Body& body) const {
    if (body.GetPosition() != position || body.GetAngle() != angle) body.SetTransform(position, angle);
  }

  b2Vec2 position;
  float angle;
};

b2BodyType ToBox2D(BodyType type) {
  return type == BodyType::Dynamic ? b2_dynamicBody : type == BodyType::Kinematic ? b2_kinematicBody : b2_staticBody;
}

bool AreSame(const Outline& a, const Outline& b) {
  return std::abs(a.radius - b.radius) < SameForm &&
         std::ranges::equal(a.points, b.points, [](Vec2 p, Vec2 q) { return Distance(p, q) < SameForm; });
}

Outline RelativeTo(const b2Body& body, const Outline& form) {
  Outline relative = form;
  for (Vec2& point : relative.points) point = FromBox2D(body.GetLocalPoint(ToBox2D(point)));
  return relative;
}

using Shapes = std::vector<std::unique_ptr<b2Shape>>;

// Takes at most eight corners, counter-clockwise. Box2D's own function computes the hull once more, and aborts if
// rounding leads it astray.
void AddPart(const std::vector<b2Vec2>& corners, Shapes& shapes) {
  const std::size_t count = corners.size();
  b2Vec2 centre = b2Vec2_zero;
  float area = 0;
  for (std::size_t i = 1; i + 1 < count; ++i) {
    const b2Vec2 a = corners[i] - corners[0], b = corners[i + 1] - corners[0];
    const float triangle = b2Cross(a, b) / 2;
    area += triangle;
    centre += triangle / 3 * (a + b);
  }
  if (!(area > MinArea)) return;
  auto shape = std::make_unique<b2PolygonShape>();
  shape->m_count = static_cast<int32>(count);
  shape->m_centroid = corners[0] + 1 / area * centre;
  for (std::size_t i = 0; i < count; ++i) {
    shape->m_vertices[i] = corners[i];
    shape->m_normals[i] = b2Cross(corners[(i + 1) % count] - corners[i], 1.f);
    shape->m_normals[i].Normalize();
  }
  shapes.push_back(std::move(shape));
}

void AddPolygon(const std::vector<Vec2>& points, Shapes& shapes) {
  std::vector<b2Vec2> corners;
  for (const Vec2 point : points) {
    const auto isNear = [&](b2Vec2 corner) { return Distance(FromBox2D(corner), point) < MinEdge; };
    if (std::ranges::none_of(corners, isNear)) corners.push_back(ToBox2D(point));
  }
  // Split into a fan around the first corner.
  constexpr std::size_t MaxCorners = b2_maxPolygonVertices;
  for (std::size_t i = 1; i + 1 < corners.size(); i += MaxCorners - 2) {
    std::vector<b2Vec2> part{corners[0]};
    for (std::size_t k = i; k < std::min(i + MaxCorners - 1, corners.size()); ++k) part.push_back(corners[k]);
    AddPart(part, shapes);
  }
}

void AddCircle(Vec2 centre, float radius, Shapes& shapes) {
  auto shape = std::make_unique<b2CircleShape>();
  shape->m_p = ToBox2D(centre);
  shape->m_radius = radius;
  shapes.push_back(std::move(shape));
}

// Empty if `form` has no area.
Shapes MakeShapes(const Outline& form) {
  Shapes shapes;
  const auto isUsable = [](Vec2 p) { return IsWithinWorld(p.x, p.y); };
  if (!std::ranges::all_of(form.points, isUsable) || !IsWithinWorld(form.radius, 0)) return shapes;
  if (form.points.size() > 2) {
    AddPolygon(form.points, shapes);
  } else if (form.radius >= MinEdge) {
    for (const Vec2 point : form.points) AddCircle(point, form.radius, shapes);
    if (form.points.size() == 2) {
      const Vec2 a = form.points[0], b = form.points[1];
      const Vec2 way = (b - a).Normalized() * form.radius, side{way.y, -way.x};
      AddPolygon({a + side, b + side, b - side, a - side}, shapes);
    }
  }
  return shapes;
}

}  // namespace

// --- Contacts

struct PhysicsWorld::Listener final : b2ContactListener, b2ContactFilter {
  explicit Listener(Touches& t) : touches(t) {}

  bool ShouldCollide(b2Fixture* a, b2Fixture* b) override {
    return AreTouching(ColliderOf(*a), ColliderOf(*b)) && HasRoom(*a->GetBody(), *b->GetBody());
  }

  static bool HasRoom(b2Body& a, const b2Body& b) {
    const int all = a.GetWorld()->GetContactCount();
    if (all > ManyContacts) a.GetWorld()->SetContinuousPhysics(false);  // in this very step
    if (all < MaxContacts) return true;
    const bool isFirstMoving = a.GetType() == b2_dynamicBody;
    if (isFirstMoving && b.GetType() == b2_dynamicBody) return false;
    int contacts = 0;
    for (const auto* edge = (isFirstMoving ? a : b).GetContactList(); edge; edge = edge->next) {
      if (edge->other->GetType() != b2_dynamicBody && ++contacts == MaxGroundContacts) return false;
    }
    return true;
  }

  static bool AreTouching(const Collider& a, const Collider& b) {
    return a._touchedLayers.Has(b._layer) && std::ranges::find(a._ignored, &b) == a._ignored.end();
  }

  void BeginContact(b2Contact* contact) override {
    b2WorldManifold manifold;
    contact->GetWorldManifold(&manifold);
    points.clear();
    for (int i = 0; i < contact->GetManifold()->pointCount; ++i) {
      points.push_back({FromBox2D(manifold.points[i]), -FromBox2D(manifold.normal)});  // Box2D's points from a to b
    }
    touches.Begin(ColliderOf(*contact->GetFixtureA()), ColliderOf(*contact->GetFixtureB()), points);
  }

  void EndContact(b2Contact* contact) override {
    touches.End(ColliderOf(*contact->GetFixtureA()), ColliderOf(*contact->GetFixtureB()));
  }

  Touches& touches;
  std::vector<ContactPoint> points;
};

PhysicsWorld::PhysicsWorld()
    : _listener(std::make_unique<Listener>(_touches)), _world(std::make_unique<b2World>(ToBox2D(Physics::Gravity))) {
  // Sleeping bodies would not notice when a transform moves the ground away.
  _world->SetAllowSleeping(false);
  _world->SetContactListener(_listener.get());
  _world->SetContactFilter(_listener.get());
  const b2BodyDef ground;
  _ground = _world->CreateBody(&ground);
}

PhysicsWorld::~PhysicsWorld() { _due.clear(); }

// --- The step

void PhysicsWorld::PhysicsStep(float seconds) {
  constexpr int PositionRounds = 3;
  UpToDate();
  PushMotion();
  const bool isCrowded = _world->GetContactCount() > ManyContacts;
  _world->SetContinuousPhysics(!isCrowded);
  _world->Step(seconds, isCrowded ? 4 : 8, PositionRounds);
  TakeMotion();
  FindOverlaps();
  _touches.Settle();
  _touches.Deliver();
}

void PhysicsWorld::PushMotion() {
  for (auto* body : _bodies) {
    const Vec2 force = std::exchange(body->_force, {});
    const float torque = std::exchange(body->_torque, 0);
    if (!body->_body) continue;
    const bool isHeld = IsFrozen(*body);  // otherwise it would follow its velocity
    body->_body->SetLinearVelocity(isHeld ? b2Vec2_zero : ToBox2D(body->_velocity));
    body->_body->SetAngularVelocity(isHeld ? 0 : body->_angularVelocity * DegreesToRadians);
    body->_body->ApplyForceToCenter(ToBox2D(force), true);
    body->_body->ApplyTorque(torque, true);
  }
  for (auto* joint : _joints) {
    if (joint->_joint) joint->Drive(*joint->_joint);
  }
}

void PhysicsWorld::TakeMotion() {
  const auto write = [](Rigidbody& body) {
    auto& transform = body.GetTransform();
    transform.SetPosition(Vec3(FromBox2D(body._body->GetPosition()), transform.Position().z));
    transform.SetRotation(body._body->GetAngle() * RadiansToDegrees);
    body._seenVersion = transform.Version();
  };
  for (auto* body : _bodies) {
    if (!body->_body || body->_type == BodyType::Static) continue;
    body->_velocity = FromBox2D(body->_body->GetLinearVelocity());
    body->_angularVelocity = body->_body->GetAngularVelocity() * RadiansToDegrees;
    const auto& transform = body->GetTransform();
    const bool hasMoved = !Same(transform.Position().XY(), FromBox2D(body->_body->GetPosition())) ||
                          transform.Rotation() != body->_body->GetAngle() * RadiansToDegrees;
    if (hasMoved) write(*body);
  }
  // Moving an object has also moved its children: return the bodies among them to their simulated places, parents
  // first. Everything else is checked before the next step.
  for (bool isSettled = false; !isSettled;) {
    isSettled = true;
    for (auto* body : _bodies) {
      if (!body->_body || body->_seenVersion == body->GetTransform().Version()) continue;
      if (body->_type == BodyType::Static) {
        _isStale = true;
      } else {
        write(*body);
        isSettled = false;
      }
    }
  }
  for (auto* body : _bodies) {
    for (auto* collider : body->_colliders) collider->_seenVersion = collider->GetTransform().Version();
  }
  for (auto* joint : _joints) _isStale |= joint->_frameVersion != FrameVersion(*joint);
  _seenTransforms = Transform::AnyVersion();
}

void PhysicsWorld::FindOverlaps() {
  // With thousands of overlaps, search less often.
  if (_overlapPause-- > 0) return;
  _overlapPause = static_cast<int>(_overlaps.size()) / MaxContacts;

  std::vector<Overlap> overlaps;
  const auto look = [&](Collider& own, const b2Fixture& fixture) {
    const auto& body = *fixture.GetBody();
    ForFixturesIn(*_world, fixture.GetAABB(0), [&](b2Fixture& found) {
      const auto& otherBody = *found.GetBody();
      if (otherBody.GetType() == b2_dynamicBody || &otherBody == &body) return;
      auto& other = ColliderOf(found);
      // If both move, it is enough that one of them finds the pair.
      if (otherBody.GetType() == b2_kinematicBody && other._number < own._number) return;
      if (!b2TestOverlap(fixture.GetAABB(0), found.GetAABB(0))) return;
      // Solid pairs never begin to touch here, but those that already touch do so until they part: one of the bodies
      // may just have changed its type.
      if (!fixture.IsSensor() && !found.IsSensor() && !Touches::Has(own, other)) return;
      if (!Listener::AreTouching(own, other)) return;
      if (!b2TestOverlap(fixture.GetShape(), 0, found.GetShape(), 0, body.GetTransform(), otherBody.GetTransform())) {
        return;
      }
      // The trigger comes first; of two alike, the older one.
      const bool isFirst =
          own._isBuiltAsTrigger == other._isBuiltAsTrigger ? own._number < other._number : own._isBuiltAsTrigger;
      overlaps.push_back({Touches::KeyOf(own, other), isFirst ? &own : &other, isFirst ? &other : &own});
    });
  };
  // One of the two must move, or they cannot meet.
  for (const auto* body : _bodies) {
    if (!body->_body || body->_body->GetType() != b2_kinematicBody) continue;
    for (auto* collider : body->_colliders) {
      for (const auto* fixture : collider->_fixtures) look(*collider, *fixture);
    }
  }
  std::ranges::sort(overlaps, {}, &Overlap::key);
  const auto twice = std::ranges::unique(overlaps, {}, &Overlap::key);
  overlaps.erase(twice.begin(), twice.end());

  const auto forWhatLacks = [](const std::vector<Overlap>& list, const std::vector<Overlap>& other, auto visit) {
    auto next = other.begin();
    for (const auto& overlap : list) {
      while (next != other.end() && next->key < overlap.key) ++next;
      if (next == other.end() || next->key != overlap.key) visit(overlap);
    }
  };
  forWhatLacks(overlaps, _overlaps, [this](const Overlap& o) { _touches.Begin(*o.a, *o.b); });
  forWhatLacks(_overlaps, overlaps, [this](const Overlap& o) { _touches.End(*o.a, *o.b); });
  _overlaps = std::move(overlaps);
}

// --- Updating from the components

void PhysicsWorld::NoteDue(Collider& collider) { _due.push_back(collider); }

b2World& PhysicsWorld::UpToDate() {
  if (!_isStale && _seenTransforms == Transform::AnyVersion() && _seenLayers == Layers::Version()) return *_world;
  if (_seenLayers != Layers::Version()) {
    for (auto* host = _world->GetBodyList(); host; host = host->GetNext()) {
      for (auto* fixture = host->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
        ColliderOf(*fixture).OnMoved();
      }
    }
  }
  for (auto* body : _bodies) Update(*body);
  for (std::size_t i = 0; i < _due.size(); ++i) {
    auto* collider = _due[i].Get();
    if (!collider) continue;
    if (collider->IsRunning()) Update(*collider);
    collider->_isDue = false;
  }
  _due.clear();
  for (auto* body : _bodies) {
    if (body->_body && body->_isMassStale) ApplyMass(*body);
  }
  for (auto* joint : _joints) Update(*joint);
  _isStale = false;
  _seenTransforms = Transform::AnyVersion();
  _seenLayers = Layers::Version();
  return *_world;
}

void PhysicsWorld::Update(Rigidbody& body) {
  const auto version = body.GetTransform().Version();
  if (!body._isStale && body._seenVersion == version) return;
  const bool isChanged = std::exchange(body._isStale, false);
  body._seenVersion = version;

  const auto* first = body.GetObject().Find<Rigidbody>();
  const Place place(body.GetTransform());
  if (!body._isSimulated || first != &body || !place.IsUsable()) {
    if (first != &body) {
      // Not an error if the first one is destroyed in this frame: the other one replaces it.
      if (!first->IsDoomed()) Log::Error("\"{}\" has two bodies: only the first one moves it", body.Name());
    } else if (body._isSimulated) {
      Log::Error("body \"{}\" has left the world: it is at ({}, {})", body.Name(), place.position.x, place.position.y);
    }
    Detach(body);
    return;
  }
  if (!body._body) {
    b2BodyDef def;
    def.position = place.position;
    def.angle = place.angle;
    body._body = _world->CreateBody(&def);
    for (auto* collider : body.GetObject().FindAllInChildren<Collider>()) collider->SetStale();
    for (auto* joint : _joints) joint->_isStale |= !joint->_joint;
  }
  place.Give(*body._body);
  if (body._body->GetType() != ToBox2D(body._type)) {
    body._body->SetType(ToBox2D(body._type));
    // Without this its contacts come back a step late, as an exit and an enter.
    body._body->SetTransform(place.position, place.angle);
  }
  body._body->SetGravityScale(body._gravityScale);
  body._isMassStale |= isChanged || body._rail;
}

void PhysicsWorld::Update(Collider& collider) {
  const auto version = collider.GetTransform().Version();
  const int layer = collider.GetObject().Layer();
  const auto touchedLayers = Layers::TouchedBy(layer);
  const bool isFilterNew = collider._layer != layer || collider._touchedLayers != touchedLayers;
  if (!collider._isStale && collider._seenVersion == version && !isFilterNew) return;
  bool isNew = collider._isStale || isFilterNew;
  collider._seenVersion = version;
  collider._layer = layer;
  collider._touchedLayers = touchedLayers;

  auto* carrier = collider.Body();
  const Place place(collider.GetTransform());
  const bool isOut = carrier ? !carrier->_body : !place.IsUsable();
  if (isOut || carrier != collider._carrier || collider._isTrigger != collider._isBuiltAsTrigger) Detach(collider);
  collider._isStale = false;
  if (isOut) return;

  if (!collider._host) {
    isNew = true;
    collider._carrier = carrier;
    collider._isBuiltAsTrigger = collider._isTrigger;
    if (carrier) {
      collider._host = carrier->_body;
      carrier->_colliders.push_back(&collider);
    } else {
      JoinGround(collider);
    }
  }
  if (!carrier && !collider._isGround) place.Give(*collider._host);
  auto form = RelativeTo(*collider._host, collider.Form());
  if (!isNew && AreSame(form, collider._built)) return;
  if (!isNew && collider._isGround) {  // it moves after all
    LeaveGround(collider);
    const b2BodyDef def;
    collider._host = _world->CreateBody(&def);
    place.Give(*collider._host);
    form = RelativeTo(*collider._host, collider.Form());
  }
  collider._built = std::move(form);
  Build(collider);
}

// Box2D visits every body in each step, so the thousands of blocks of a level must not have one each. Nor can all share
// a single body, since its fixtures are searched one by one.
void PhysicsWorld::JoinGround(Collider& collider) {
  constexpr std::uintptr_t MaxForms = 64;
  if (!_newGround || _newGround->GetUserData().pointer == MaxForms) {
    b2BodyDef def;
    def.position = Place(collider.GetTransform()).position;
    _newGround = _world->CreateBody(&def);
  }
  ++_newGround->GetUserData().pointer;  // counts them
  collider._host = _newGround;
  collider._isGround = true;
}

void PhysicsWorld::LeaveGround(Collider& collider) {
  for (auto* fixture : std::exchange(collider._fixtures, {})) collider._host->DestroyFixture(fixture);
  collider._isGround = false;
  auto* ground = std::exchange(collider._host, nullptr);
  if (--ground->GetUserData().pointer > 0) return;
  if (_newGround == ground) _newGround = nullptr;
  _world->DestroyBody(ground);
}

void PhysicsWorld::Build(Collider& collider) {
  for (auto* fixture : std::exchange(collider._fixtures, {})) collider._host->DestroyFixture(fixture);
  const auto shapes = MakeShapes(collider._built);
  // An object scaled to 0 is appearing or disappearing; a shape that has no area of its own is a mistake.
  const Vec2 scale = collider.GetTransform().LossyScale();
  if (shapes.empty() && std::abs(scale.x * scale.y) > 0.01f && !std::exchange(collider._isKnownAsFlat, true)) {
    Log::Error("{} on \"{}\" has no area: it touches nothing", TypeName(typeid(collider)), collider.Name());
  }
  for (const auto& shape : shapes) {
    b2FixtureDef def;
    def.shape = shape.get();
    def.friction = Max(collider._friction, 0.f);
    def.restitution = Clamp(collider._bounce, 0.f, 1.f);
    def.isSensor = collider._isTrigger;
    def.userData.pointer = reinterpret_cast<std::uintptr_t>(&collider);
    collider._fixtures.push_back(collider._host->CreateFixture(&def));
  }
  if (collider._carrier) collider._carrier->_isMassStale = true;
}

std::uint32_t PhysicsWorld::FrameVersion(const Joint& joint) {
  const auto* parent = joint.GetTransform().Parent();
  return parent && !joint.ConnectedBody() ? parent->Version() : 0;
}

void PhysicsWorld::Update(Joint& joint) {
  const auto version = FrameVersion(joint);
  if (!joint._isStale && joint._frameVersion == version) return;
  joint._isStale = false;
  joint._frameVersion = version;
  Detach(joint);

  auto* body = joint.Body();
  if (!body) {
    Log::Error("{} on \"{}\" holds nothing: the object has no body", TypeName(typeid(joint)), joint.Name());
    return;
  }
  const bool isOtherGone = joint._connected.Id() != 0 && !joint._connected;
  b2Body* other = joint._connected ? joint._connected->_body : _ground;
  if (isOtherGone || !body->_body || !other || body->_body == other) return;
  joint._joint = joint.Make({*_world, *body->_body, *other});
  joint._joint->GetUserData().pointer = reinterpret_cast<std::uintptr_t>(&joint);
}

bool PhysicsWorld::IsFrozen(const Rigidbody& body) {
  return body._type == BodyType::Dynamic && (body._constraints & Freeze::All) == Freeze::All;
}

// Box2D derives the mass from the shapes; here they only determine how it is distributed.
void PhysicsWorld::ApplyMass(Rigidbody& body) {
  body._isMassStale = false;
  auto& b = *body._body;
  if (auto* rail = std::exchange(body._rail, nullptr)) _world->DestroyJoint(rail);
  b.SetFixedRotation((body._constraints & Freeze::Rotation) != 0);
  b.ResetMassData();  // fixtures have no density: the mass is 0, which holds a frozen body and keeps its contacts
  if (body._type != BodyType::Dynamic || IsFrozen(body)) return;

  double area = 0, x = 0, y = 0, spread = 0;
  for (auto* fixture = b.GetFixtureList(); fixture; fixture = fixture->GetNext()) {
    if (fixture->IsSensor()) continue;
    b2MassData part;
    fixture->GetShape()->ComputeMass(&part, 1);
    area += part.mass;
    x += static_cast<double>(part.mass) * part.center.x;
    y += static_cast<double>(part.mass) * part.center.y;
    spread += part.I;
  }
  b2MassData data{Max(body._mass, MinMass), b2Vec2_zero, 0};
  if (area > 0) {
    data.center.Set(static_cast<float>(x / area), static_cast<float>(y / area));
    const float distance = data.center.LengthSquared();
    // Far from the origin, rounding leaves little of the inertia around the centre, and Box2D aborts at 0.
    const float own = Max(static_cast<float>(spread / area) - distance, 1e-4f * (1 + distance));
    data.I = data.mass * (own + distance);
  }
  b.SetMassData(&data);

  if ((body._constraints & (Freeze::X | Freeze::Y)) == (Freeze::X | Freeze::Y)) {
    b2RevoluteJointDef def;
    def.Initialize(_ground, &b, b.GetWorldCenter());
    def.collideConnected = true;
    body._rail = _world->CreateJoint(&def);
  } else if ((body._constraints & (Freeze::X | Freeze::Y)) != 0) {
    b2WheelJointDef def;
    def.Initialize(_ground, &b, b.GetWorldCenter(), (body._constraints & Freeze::X) != 0 ? b2Vec2(0, 1) : b2Vec2(1, 0));
    def.collideConnected = true;
    body._rail = _world->CreateJoint(&def);
  }
  // Springs depend on the mass.
  for (auto* edge = b.GetJointList(); edge; edge = edge->next) {
    if (auto* joint = reinterpret_cast<Joint*>(edge->joint->GetUserData().pointer)) joint->_isStale = true;
  }
}

// --- Adding and removing

void PhysicsWorld::Add(Rigidbody& body) {
  _bodies.push_back(&body);
  body.Changed();
}

void PhysicsWorld::Remove(Rigidbody& body) {
  std::erase(_bodies, &body);
  TakeOut(body);
}

void PhysicsWorld::TakeOut(Rigidbody& body) {
  Detach(body);
  _touches.Deliver();
}

void PhysicsWorld::Release(Rigidbody& body) {
  if (body.GetObject().IsDoomed()) return;  // its colliders are destroyed with it
  for (auto* collider : body.GetObject().FindAllInChildren<Collider>()) collider->Changed();
  for (auto* successor : body.GetObject().FindAll<Rigidbody>()) successor->Changed();
}

void PhysicsWorld::Detach(Rigidbody& body) {
  if (!body._body) return;
  for (auto* collider : std::vector(body._colliders)) Detach(*collider);
  for (auto* joint : _joints) {
    if (joint->_joint && (joint->_joint->GetBodyA() == body._body || joint->_joint->GetBodyB() == body._body)) {
      Detach(*joint);
    }
  }
  _world->DestroyBody(std::exchange(body._body, nullptr));
  body._rail = nullptr;  // destroyed with the body
}

void PhysicsWorld::Remove(Collider& collider) {
  Detach(collider);
  _touches.Deliver();
}

void PhysicsWorld::Detach(Collider& collider) {
  if (!collider._host) return;
  _touches.Leave(collider);
  std::erase_if(_overlaps, [&](const Overlap& o) { return o.a == &collider || o.b == &collider; });
  if (auto* carrier = std::exchange(collider._carrier, nullptr)) {
    for (auto* fixture : collider._fixtures) collider._host->DestroyFixture(fixture);
    std::erase(carrier->_colliders, &collider);
    carrier->_isMassStale = true;
  } else if (collider._isGround) {
    LeaveGround(collider);
  } else {
    _world->DestroyBody(collider._host);
  }
  collider._host = nullptr;
  collider._fixtures.clear();
  collider.SetStale();
}

void PhysicsWorld::Add(Joint& joint) {
  _joints.push_back(&joint);
  joint.Changed();
}

void PhysicsWorld::Remove(Joint& joint) {
  std::erase(_joints, &joint);
  Detach(joint);
}

void PhysicsWorld::Detach(Joint& joint) {
  if (auto* made = std::exchange(joint._joint, nullptr)) _world->DestroyJoint(made);
}

REGISTER_SYSTEM(PhysicsWorld, Basics);

}  // namespace engine
