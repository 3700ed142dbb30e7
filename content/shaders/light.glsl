// Sun, sky and haze, the same for everything that stands in the world.
#include "tone.glsl"
uniform vec3 toSun;
uniform vec3 sunColor;           // these five already carry the exposure
uniform vec3 ambientTop;
uniform vec3 ambientSide;
uniform vec3 ambientGround;
uniform vec3 bakeAndLamps;       // strength of the baked light, of the lamps in it, and of the shade in corners
uniform vec3 haze;
uniform vec3 hazeAtSun;
uniform vec4 hazeReach;          // start, density, most, and the curve: 0 the town's, 1 linear, 2 exponential, 3 squared
uniform float streetHaze;        // how much the warm air between houses hides

vec3 ambientAt(vec3 n, float sky)
{
    return mix(ambientSide, ambientTop, 0.5 + 0.5 * n.y) * sky + ambientGround * (1.0 - 0.5 * sky);
}

// rgb: the haze's colour, alpha: how much of it lies before a point
vec4 hazeBefore(vec3 fromEye, float most)
{
    float distance = length(fromEye);
    float q = max(distance - hazeReach.x, 0.0) * hazeReach.y;
    float power = hazeReach.w < 0.5 ? q * sqrt(q) : hazeReach.w < 2.5 ? q : q * q;
    float grown = hazeReach.w > 0.5 && hazeReach.w < 1.5 ? min(q, 1.0) : 1.0 - exp(-power);
    float amount = grown * hazeReach.z;
    // Air lies low: roofs and towers rise out of it.
    float s = max(distance - 14.0, 0.0) * 0.0105;
    amount += (1.0 - amount) * streetHaze * (1.0 - exp(-s * sqrt(s))) * mix(1.0, 0.5, smoothstep(3.0, 20.0, fromEye.y));
    float at = max(dot(fromEye / max(distance, 0.001), toSun), 0.0);
    return vec4(mix(haze, hazeAtSun, at * at), min(amount, most));
}
