// How much sun reaches a point. All maps look along the sun, so one position in its space serves them all.
// They compare depths themselves, and mix the four nearest answers. The word CARD: something quick does the drawing.
uniform sampler2DShadow stillShadows; // houses and trees: a fine square, and above it a coarse one that reaches far
uniform sampler2DShadow movingShadows; // people and vehicles, drawn every frame
uniform vec4 fineSquare;              // from metres to texels: scale x, scale y, offset x, offset y
uniform vec4 coarseSquare;
uniform vec4 movingSquare;
uniform vec4 fineEdge;                // in metres: the middle of both squares, half the side of the fine and of the coarse one
uniform vec4 stillSize;               // texels of the whole still map, 1 / texels
uniform vec4 movingSize;              // texels of a side, whether there are any, 1 / texels

// How much sun passes a spot of a map: texel and depth in it, and 1 / its texels.
float passing(sampler2DShadow map, vec2 texel, vec2 one, float depth)
{
#ifdef CARD
    // Eight spots around instead of one: a shadow's edge is a soft line, not a saw.
    float sum = 0.0;
    for (int i = 0; i < 8; i++)
    {
        float turn = float(i) * 2.39996;
        sum += texture(map, vec3((texel + (0.35 + 0.2 * float(i)) * vec2(cos(turn), sin(turn))) * one, depth));
    }
    return sum * 0.125;
#else
    return texture(map, vec3(texel * one, depth));
#endif
}

float sunAt(vec3 inSun)
{
    vec2 off = abs(inSun.xy - fineEdge.xy);
    bool fine = max(off.x, off.y) < fineEdge.z;
    vec4 square = fine ? fineSquare : coarseSquare;
    vec2 texel = inSun.xy * square.xy + square.zw;
    float s = passing(stillShadows, texel, stillSize.zw, inSun.z - (fine ? 0.00008 : 0.0008));
    s = max(s, smoothstep(fineEdge.w * 0.9, fineEdge.w, max(off.x, off.y)));
#ifndef STILL
    {
        texel = inSun.xy * movingSquare.xy + movingSquare.zw;
        vec2 inside = step(vec2(1.0), texel) * step(texel, vec2(movingSize.x - 1.0));
        s = min(s, max(passing(movingShadows, texel, movingSize.zw, inSun.z - 0.00008), 1.0 - movingSize.y * inside.x * inside.y));
    }
#endif
    return s;
}

// The soft edge of a shadow is warm.
vec3 edgeOf(float s)
{
    return s * mix(vec3(1.0), vec3(1.25, 0.86, 0.62), 2.8 * s * (1.0 - s));
}
