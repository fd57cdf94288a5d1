#include "support/made_up_farm.h"

namespace godot {

void register_made_up_classes() {
	GDREGISTER_CLASS(TestGood)
	GDREGISTER_CLASS(TestStack)
	GDREGISTER_CLASS(TestWalker)
	GDREGISTER_CLASS(TestCustomer)
	GDREGISTER_CLASS(TestCounter)
	GDREGISTER_CLASS(TestProducer)
	GDREGISTER_CLASS(TestMachine)
	GDREGISTER_CLASS(TestTruck)
	GDREGISTER_CLASS(TestFarm)
}

void see_everything() {
	Quorvel::set_view(Rect2(-1000000, -1000000, 2000000, 2000000));
}

void see_nothing() {
	Quorvel::set_view(Rect2(900000, 900000, 1, 1));
}

TestGood *GoodMaker::make(const String &kind) {
	Ref<Mesh> mesh;
	for (const auto &[known, made] : meshes)
		if (known == kind)
			mesh = made;
	if (mesh.is_null()) {
		Ref<BoxMesh> box;
		box.instantiate();
		mesh = box;
		meshes.push_back({ kind, mesh });
	}
	TestGood *good = memnew(TestGood);
	good->kind = kind;
	good->animal = kind == "calf" || kind == "hen";
	good->mesh_node = memnew(MeshInstance3D);
	good->mesh_node->set_mesh(mesh);
	good->add_child(good->mesh_node);
	good->set_as_top_level(true);
	return good;
}

// --- People

void TestWalker::build() {
	Node3D *figure = memnew(Node3D), *body = memnew(Node3D);
	add_child(figure);
	figure->add_child(body);
	Array parts = Array::make(body), limbs;
	for (int i = 0; i < 4; i++) {
		Node3D *limb = memnew(Node3D);
		body->add_child(limb);
		limbs.append(limb);
	}
	parts.append_array(limbs);
	TestStack *stack = memnew(TestStack);
	add_child(stack);
	core_bind(figure, stack, parts);

	Ref<MultiMesh> drawn;
	drawn.instantiate();
	drawn->set_transform_format(MultiMesh::TRANSFORM_3D);
	drawn->set_use_custom_data(true);
	drawn->set_instance_count(1);
	MultiMeshInstance3D *own = memnew(MultiMeshInstance3D);
	own->set_multimesh(drawn);
	figure->add_child(own);
	Quorvel::pose_add(own, body, limbs, Ref<Mesh>());
}

Object *TestWalker::new_item() {
	return farm->make(product, get_global_position() + Vector3(0, 0.3f, 0));
}

void TestCustomer::gone() {
	is_gone = true;
	while (ItemCore *it = stack_core ? stack_core->take() : nullptr)
		it->queue_free();
	queue_free();
}

// --- Counter

void TestCounter::give(Object *front) {
	TestCustomer *c = Object::cast_to<TestCustomer>(front);
	ItemCore *it = stock->take(c->mind->kind);
	if (c->stack_core)
		c->stack_core->add(it);
	else
		it->queue_free();
	c->mind->got++;
}

void TestCounter::serve(Object *front) {
	TestCustomer *c = Object::cast_to<TestCustomer>(front);
	_pay(c->mind->kind, c->mind->got, c->mind->vip, c->mind->mood_mult(), false);
	c->mind->leaving = true;
	const float aside = get_global_position().x + 2.3f;
	c->walk_by({ Vector3(aside, 0, c->get_position().z + 0.6f), Vector3(aside, 0, spawn_z + 2) });
	queue.pop_front();
	for (int i = 0; i < queue.size(); i++)
		Object::cast_to<TestCustomer>(queue[i])->walk_by({ slot(i) });
}

void TestCounter::_pay(const String &k, int32_t n, bool vip, float m, bool quiet) {
	sales.push_back({ k, n, m, quiet });
	settle_pending |= quiet;
	if (farm)
		farm->book(k).sold += n;
}

void TestCounter::show_ghosts() {
	while (ghost_count() > 0) {
		const Dictionary ghost = peek_ghost();
		pop_ghost();
		TestCustomer *c = memnew(TestCustomer);
		const bool walks = farm && ghost["walk"];
		c->set_position(walks ? Vector3(get_global_position().x, 0, spawn_z) : slot(int32_t(queue.size())));
		get_parent()->add_child(c);
		if (farm)
			c->build();
		c->mind.instantiate();
		c->mind->kind = ghost["kind"];
		c->mind->want = int32_t(ghost["n"]) + (farm && ghost["vip"] ? 2 : 0);
		c->mind->wait = ghost["wait"];
		c->set_brain(c->mind);
		if (walks)
			c->walk_by({ slot(int32_t(queue.size())) });
		queue.append(c);
	}
}

// --- Producer

void TestProducer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("interval"), &TestProducer::interval);
	ClassDB::bind_method(D_METHOD("_eat"), &TestProducer::_eat);
	ClassDB::bind_method(D_METHOD("made"), &TestProducer::made);
	ClassDB::bind_method(D_METHOD("deliver_catch", "from"), &TestProducer::deliver_catch);
	ClassDB::bind_method(D_METHOD("_bought_feed"), &TestProducer::_bought_feed);
	ClassDB::bind_method(D_METHOD("_buy_feed"), &TestProducer::_buy_feed);
	ClassDB::bind_method(D_METHOD("_feed_late"), &TestProducer::_feed_late);
	ClassDB::bind_method(D_METHOD("services_ready"), &TestProducer::services_ready);
	ClassDB::bind_method(D_METHOD("sicken_hunger"), &TestProducer::sicken_hunger);
	ClassDB::bind_method(D_METHOD("overwork"), &TestProducer::overwork);
}

bool TestProducer::_eat() {
	if (!trough)
		return true;
	ItemCore *feed = trough->take();
	if (!feed)
		return false;
	farm->take_away(feed, &TestFarm::Book::eaten);
	return true;
}

void TestProducer::made() {
	if (carried)
		catch_pending++;
	else
		tray->add(farm->make(kind, get_global_position()), 0.45f);
}

void TestProducer::deliver_catch(const Vector3 &from) {
	caught_at = from;
	for (; catch_pending > 0; catch_pending--)
		tray->add(farm->make(kind, from));
	_catch_wait = 0;
}

// --- Machine

void TestMachine::make() {
	const String flavour = flavor(true);
	const Dictionary needs = flavors.is_empty() ? recipe : Dictionary(flavors[flavour]);
	const Array kinds = needs.keys();
	for (int i = 0; i < kinds.size(); i++)
		for (int n = needs[kinds[i]]; n > 0; n--)
			farm->take_away(input->take(kinds[i]), &TestFarm::Book::used);
	output->add(farm->make(flavors.is_empty() ? product : flavour, get_global_position()));
	batches++;
}

// --- Truck

void TestTruck::_bind_methods() {
	ClassDB::bind_method(D_METHOD("arrive"), &TestTruck::arrive);
	ClassDB::bind_method(D_METHOD("_update_board"), &TestTruck::_update_board);
	ClassDB::bind_method(D_METHOD("hurry"), &TestTruck::hurry);
	ClassDB::bind_method(D_METHOD("on_full"), &TestTruck::on_full);
	ClassDB::bind_method(D_METHOD("on_late"), &TestTruck::on_late);
}

void TestTruck::arrive() {
	order = wants;
	order_changed();
	_elapsed = 0;
	_hurried = false;
	state = WAIT;
	zone->accepts = wants;
}

void TestTruck::leave(int &how) {
	how++;
	while (ItemCore *it = bed->take())
		farm->take_away(it, &TestFarm::Book::shipped);
	zone->accepts = Dictionary();
	state = AWAY;
	_t = 8;
}

// --- The farm

TestFarm::Book &TestFarm::book(const String &kind) {
	for (Book &known : books)
		if (known.kind == kind)
			return known;
	return books.emplace_back(Book{ kind });
}

TestGood *TestFarm::make(const String &kind, const Vector3 &at) {
	if (!goods) {
		goods = memnew(Node3D);
		add_child(goods);
	}
	book(kind).made++;
	TestGood *good = maker.make(kind);
	goods->add_child(good);
	good->place(at);
	return good;
}

void TestFarm::take_away(ItemCore *it, int Book::*how) {
	book(it->kind).*how += 1;
	it->queue_free();
}

std::vector<TestGood *> TestFarm::living() const {
	std::vector<TestGood *> found;
	for (int i = 0; goods && i < goods->get_child_count(); i++)
		if (TestGood *good = Object::cast_to<TestGood>(goods->get_child(i)); !good->is_queued_for_deletion())
			found.push_back(good);
	return found;
}

PileCore *TestFarm::pile(const Vector3 &at, int32_t most) {
	PileCore *pile = station<PileCore>(at);
	pile->max_items = most;
	piles.push_back(pile);
	return pile;
}

Ref<ZoneCore> TestFarm::source(PileCore *pile, const String &makes) {
	Ref<ZoneCore> zone;
	zone.instantiate();
	zone->pos = pile->get_global_position() + Vector3(0, 0, 1);
	zone->pile = pile;
	zone->makes = makes;
	zones.append(zone);
	return zone;
}

Ref<ZoneCore> TestFarm::target(PileCore *pile, const String &group, const Dictionary &accepts) {
	const Ref<ZoneCore> zone = source(pile, String());
	zone->mode = "give";
	zone->group = group;
	zone->accepts = accepts;
	return zone;
}

TestProducer *TestFarm::producer(const Vector3 &at, const String &kind, float interval_s, const String &feed) {
	TestProducer *producer = station<TestProducer>(at);
	producer->kind = kind;
	producer->interval_s = interval_s;
	PileCore *tray = pile(at + Vector3(2, 0, 0), 24);
	source(tray, kind);
	if (!feed.is_empty()) {
		producer->trough = pile(at + Vector3(-2, 0, 0));
		producer->hungry_label = station<Node3D>(at);
		Dictionary accepts;
		accepts[feed] = 40;
		target(producer->trough, kind + "_feed", accepts);
	}
	producer->core_join(tray, station<Node3D>(at), false, 120);
	return producer;
}

TestMachine *TestFarm::machine(const Vector3 &at, const String &group, const Dictionary &recipe, const String &product) {
	TestMachine *machine = station<TestMachine>(at);
	machine->recipe = recipe;
	machine->product = product;
	machine->input = pile(at + Vector3(-2, 0, 0));
	machine->output = pile(at + Vector3(2, 0, 0));
	Dictionary accepts;
	const Array kinds = recipe.keys();
	for (int i = 0; i < kinds.size(); i++)
		accepts[kinds[i]] = 40;
	target(machine->input, group, accepts);
	source(machine->output, product);
	machine->smoke = station<CPUParticles3D>(at);
	machine->slow_join();
	return machine;
}

TestCounter *TestFarm::counter(const Vector3 &at, const Array &kinds) {
	TestCounter *counter = station<TestCounter>(at);
	counter->products = kinds;
	counter->stock = pile(at + Vector3(0, 0, -1));
	Dictionary accepts;
	for (int i = 0; i < kinds.size(); i++)
		accepts[kinds[i]] = 40;
	target(counter->stock, "stall", accepts);
	counter->slow_join();
	return counter;
}

FieldCore *TestFarm::field(const Rect2 &rect) {
	FieldCore *field = station<FieldCore>(Vector3());
	Ref<MultiMesh> plants;
	plants.instantiate();
	plants->set_transform_format(MultiMesh::TRANSFORM_3D);
	field->core_build(plants, rect, true, 0);
	return field;
}

ConveyorCore *TestFarm::belt(const Array &points, PileCore *from, const Ref<ZoneCore> &to, const Array &kinds) {
	ConveyorCore *belt = station<ConveyorCore>(Vector3());
	belt->src = from;
	belt->dst = to;
	belt->kinds = kinds;
	belt->core_join(points, this);
	return belt;
}

TestTruck *TestFarm::truck(const Vector3 &at, const Dictionary &wants) {
	TestTruck *truck = station<TestTruck>(at);
	truck->wants = wants;
	PileCore *bed = pile(at);
	truck->zone = target(bed, "truck", Dictionary());
	truck->core_join(bed);
	return truck;
}

TestWalker *TestFarm::walker(const Vector3 &at, const Ref<WalkerBrain> &brain) {
	TestWalker *walker = station<TestWalker>(at);
	walker->build();
	walker->set_brain(brain);
	return walker;
}

TestWalker *TestFarm::field_worker(FieldCore *field, PileCore *pallet, const String &product) {
	Ref<WorkerBrain> brain;
	brain.instantiate();
	brain->setup(field, pallet, pallet->get_global_position(), 3, station<CPUParticles3D>(Vector3()), this);
	TestWalker *worker = walker(field->random_alive(), brain);
	worker->product = product;
	return worker;
}

TestWalker *TestFarm::hauler(const Vector3 &at, const String &group, const Array &kinds) {
	Ref<HaulerBrain> brain;
	brain.instantiate();
	brain->set_zones(zones);
	brain->set_kinds(kinds);
	brain->set_dst_group(group);
	brain->set_trough_half(20);
	brain->set_sfx(this);
	TestWalker *hauler = walker(at, brain);
	hauler->stack_core->capacity = 8;
	return hauler;
}

} // namespace godot
