uniform sampler2D picture;
uniform vec2 pictureSize;

// one: corners. two: the part of the picture. three: how grey, how much of the circle is missing, softness of the edge.
void main()
{
    vec2 share = point / size;
    vec4 color = texture(picture, two.xy + share * two.zw);
    if (three.x > 0.0)
    {
        color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), three.x);
    }

    vec4 tint = mix(topColor, bottomColor, clamp(share.y, 0.0, 1.0));
    float cover = clamp(0.5 - box(point - size * 0.5, size * 0.5, one), 0.0, 1.0);
    if (three.y > 0.0)
    {
        // Against the clock from the top.
        vec2 from = share - 0.5;
        float turn = fract(atan(-from.x, -from.y) / 6.2831853 + 1.0);
        cover *= step(turn, 1.0 - three.y);
    }

    result = color * vec4(tint.rgb * tint.a, tint.a) * cover * inClip();
}
