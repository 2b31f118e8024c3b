/*
 * Times the small operations that larger work is made of: making, copying, assigning and building
 * values. CEStr stands beside std::string, and CAgg beside V, a plain std::variant, so the
 * standard types give the scale. What is copied is made in the outer lambda, so only the copy is
 * timed. The names start with "z", which sorts them behind names that start with earlier letters.
 */
#include "bench/Bench.h"
#include "plugin/core/CAgg.h"
#include <variant>
#include <string>
#include <map>
using V=std::variant<std::monostate,int,double,std::string>;
// In the assigning entries the value holds 7 after the first run, so nearly all runs put an int
// over an int.
const bench::Measurement all[] = {
 {"z CEStr from literal short", []{return []{ bench::keep(CEStr("Ann Example"));};}},
 {"z CEStr from literal long", []{return []{ bench::keep(CEStr("Should this not be the other way round? See page 4."));};}},
 {"z string long", []{return []{ bench::keep(std::string("Should this not be the other way round? See page 4."));};}},
 {"z CEStr copy long", []{return [v=CEStr("Should this not be the other way round? See page 4.")]{ bench::keep(CEStr(v));};}},
 {"z CEStr copy short", []{return [v=CEStr("Ann")]{ bench::keep(CEStr(v));};}},
 {"z CAgg int copy", []{return [v=CAgg(5)]{ bench::keep(CAgg(v));};}},
 {"z V int copy", []{return [v=V(5)]{ bench::keep(V(v));};}},
 {"z CAgg int assign", []{return [v=CAgg(5)]()mutable{ v=7; bench::keep(v);};}},
 {"z V int assign", []{return [v=V(5)]()mutable{ v=7; bench::keep(v);};}},
 {"z map<int,CAgg> 31 ints copy", []{CAgg::HSAtomMap m; for(int i=0;i<31;i++) m[i]=i; return [m]{ bench::keep(CAgg::HSAtomMap(m));};}},
 {"z CAgg map 31 ints copy", []{CAgg::HSAtomMap m; for(int i=0;i<31;i++) m[i]=i; return [m=CAgg(m)]{ bench::keep(CAgg(m));};}},
 {"z map<int,V> 31 ints copy", []{std::map<HSAtom,V> m; for(int i=0;i<31;i++) m[i]=i; return [m]{ bench::keep(std::map<HSAtom,V>(m));};}},
 {"z map<int,CAgg> 31 ints build", []{ return []{CAgg::HSAtomMap m; for(int i=0;i<31;i++) m[i]=i; bench::keep(m);};}},
 {"z map<int,V> 31 ints build", []{ return []{std::map<HSAtom,V> m; for(int i=0;i<31;i++) m[i]=i; bench::keep(m);};}},
};
