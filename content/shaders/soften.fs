// A soft blur along one direction, as wide as three means of five neighbours.
in vec2 place;
uniform sampler2D picture;
uniform vec2 one;                // the way to the next pixel
out vec4 color;

const float shares[7] = float[](19.0, 18.0, 15.0, 10.0, 6.0, 3.0, 1.0);

void main()
{
    vec3 sum = texture(picture, place).rgb * shares[0];
    for (int i = 1; i < 7; i++)
        sum += (texture(picture, place + one * float(i)).rgb + texture(picture, place - one * float(i)).rgb) * shares[i];
    color = vec4(sum / 125.0, 1.0);
}
