// PUDDLE, SHADE or SHINE says what is drawn; halos come with the shade.
in vec4 at;
in vec4 paint;
in vec2 ground;
out vec4 color;

#ifndef SHADE
float chance(vec2 cell)
{
    vec3 p = fract(vec3(cell.xyx) * 0.1031);
    p += dot(p, p.yzx + 33.33);
    return fract((p.x + p.y) * p.z);
}

float grain(vec2 p)
{
    vec2 cell = floor(p), t = fract(p);
    t = t * t * (3.0 - 2.0 * t);
    return mix(mix(chance(cell), chance(cell + vec2(1, 0)), t.x), mix(chance(cell + vec2(0, 1)), chance(cell + vec2(1, 1)), t.x), t.y);
}
#endif

void main()
{
    float away = length(at.xy);
#ifdef PUDDLE
    // Its edge follows the unevenness of the road.
    float edge = away + 0.55 * (grain(ground * 1.7) - 0.5) + 0.16 * (grain(ground * 6.0) - 0.5);
    float deep = (1.0 - smoothstep(0.60, 0.70, edge)) * step(away, 1.0);
    float streak = 0.93 + 0.14 * grain(ground * vec2(0.9, 3.1));
    color = vec4(paint.rgb * streak, 1.0) * (paint.a * (deep + 0.35 * (1.0 - smoothstep(0.62, 0.86, edge)) * (1.0 - deep)));
#endif
#ifdef SHADE
    float soft = max(0.0, 1.0 - away);
    if (at.z < 0.5)
        color = vec4(0.0, 0.0, 0.0, paint.a * smoothstep(0.0, 0.85, soft));
    else                     // a halo
        color = vec4(paint.rgb * paint.a * soft * soft * (0.55 + 0.45 * soft), 0.0);
#endif
#ifdef SHINE
    // On wet ground, broken up by its grain.
    float wet = smoothstep(0.30, 0.75, 0.6 * grain(ground * vec2(2.1, 2.1)) + 0.4 * grain(ground * 7.0));
    float across = max(0.0, 1.0 - abs(at.x)), along = max(0.0, 1.0 - at.y * at.y);
    color = vec4(paint.rgb * paint.a * across * across * along * (0.18 + 0.52 * wet), 0.0);
#endif
}
